import { Node } from '@tiptap/core'

/** A video or a sound on a line of its own. In the editor the first tap selects it, and only then can it be played. */
const player = (name: 'video' | 'audio') =>
  Node.create({
    name,
    group: 'block',
    atom: true,
    addAttributes: () => ({ src: { default: '' } }),
    parseHTML: () => [{ tag: `${name}[src]` }],
    renderHTML: ({ HTMLAttributes }) => [name, { ...HTMLAttributes, controls: '' }],
    addNodeView:
      () =>
      ({ node }) => {
        const dom = Object.assign(document.createElement('div'), { className: 'player' })
        dom.append(
          Object.assign(document.createElement(name), { preload: 'metadata', controls: true, playsInline: true, src: node.attrs.src }),
        )
        return { dom }
      },
  })

export const players = [player('video'), player('audio')]
