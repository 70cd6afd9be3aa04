import { withoutPictures } from '../../../model/books/diary'

const title = (text: string) => `<p><strong><span style="font-size: 17px">${text}</span></strong></p><p><br></p>`
const template = (id: number, content: string) => ({ id, isTemplate: 1, content, body: withoutPictures(content) })

/** Questions that help the user to start writing. */
export const diaryTemplates = [
  template(1, ['今天的三件好事', '感谢的人', '明天的期待'].map(title).join('')),
  template(2, ['今天去了哪里', '看到了什么', '最想记住的一刻'].map(title).join('')),
  template(3, ['做得不错的', '可以更好的', '明天先做的一件事'].map(title).join('')),
]
