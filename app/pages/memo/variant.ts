import type { EditorVariant } from '@/components/cu-editor/variants'

export const memoEditor: EditorVariant = {
  placeholder: '开始记录...',
  insertions: ['album', 'camera', 'divider', 'date', 'paste', 'copy'],
  stylesTitle: '文字样式',
  quickTitle: '快捷样式',
  quickStyles: [
    {
      title: '标题',
      formats: [
        ['fontSize', '22px'],
        ['bold', true],
      ],
      look: 'font-size: 17px; font-weight: 600',
    },
    {
      title: '小标题',
      formats: [
        ['fontSize', '18px'],
        ['bold', true],
      ],
      look: 'font-size: 15px; font-weight: 600',
    },
    {
      title: '正文',
      formats: [
        ['fontSize', '16px'],
        ['bold', false],
      ],
      look: 'font-size: 15px',
    },
    {
      title: '注释',
      formats: [
        ['fontSize', '14px'],
        ['bold', false],
        ['color', '#888888'],
      ],
      look: 'font-size: 13px',
    },
  ],
  sizes: [22, 20, 18, 16, 14],
  colours: ['#000000', '#333333', '#666666', '#888888', '#A8C8B0', '#7BA088', '#f6de41', '#f68c41', '#fd3136', '#5ad8a6', '#5677fc'],
  lineHeights: [1, 1.5, 2, 2.5],
  pictureList: '当前备忘录没有图片',
  uploadBlocks: true,
  quality: (longSide) => (longSide > 3000 ? 0.4 : longSide > 2000 ? 0.6 : longSide > 1200 ? 0.8 : undefined),
}
