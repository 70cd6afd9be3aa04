import { players } from '@/components/cu-editor/players'
import type { EditorVariant } from '@/components/cu-editor/variants'

export const diaryEditor: EditorVariant = {
  placeholder: '开始记录今天的故事...',
  start: { size: '14px', lineHeight: '1.5' },
  insertions: ['album', 'camera', 'divider', 'date'],
  more: players,
  stylesTitle: '文字格式',
  quickTitle: '预设样式',
  quickStyles: [
    {
      title: '大标题',
      formats: [
        ['fontSize', '20px'],
        ['bold', true],
      ],
      look: 'font-size: 20px; font-weight: 600',
    },
    {
      title: '小标题',
      formats: [
        ['fontSize', '17px'],
        ['bold', true],
      ],
      look: 'font-size: 17px; font-weight: 600',
    },
    { title: '正文', formats: [['fontSize', '15px']], look: 'font-size: 15px' },
    {
      title: '注释',
      formats: [
        ['fontSize', '13px'],
        ['color', '#999999'],
      ],
      look: 'font-size: 13px; color: #999999',
    },
  ],
  quickClears: true,
  sizes: [12, 14, 16, 18, 20],
  colours: ['#000000', '#888888', '#C9B99A', '#f6de41', '#f68c41', '#fd3136', '#5ad8a6'],
  lineHeights: [1, 1.5, 2, 2.5, 3],
  spelledOut: true,
  tellsEachFailure: true,
  quality: () => 0.6,
}
