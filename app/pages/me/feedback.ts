/** The states of a report, and the text that is shown until it is answered. */
export const STATES = [
  { status: 0, text: '未处理', waiting: '我们正在认真查看你的反馈...', colour: '#E3AE4C' },
  { status: 1, text: '处理中', waiting: '正在处理中，请耐心等待...', colour: '#6FAFD9' },
  { status: 3, text: '已处理', waiting: '感谢你的反馈！', colour: '#4FAE9F' },
  { status: 9, text: '暂不处理', waiting: '感谢你的建议，我们会继续改进。', colour: '#A7B0A9' },
]
export const stateOf = (status: number) =>
  STATES.find((state) => state.status === status) ?? { text: '未知', waiting: '暂无回复', colour: '#A7B0A9' }
