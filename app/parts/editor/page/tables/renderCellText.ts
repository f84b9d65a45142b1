import { linkedFileId } from '@fendles/core/files/fileLinks'
import type { ImageNode, Inline } from '@fendles/core/note-text/document'
import { parseInlineText } from '@fendles/core/note-text/reading/inlineReader'

export function renderCellText(markdown: string): (Node | string)[] {
  return drawn(parseInlineText(markdown, { tableCell: true, tagsAsText: true }).nodes)
}

/** `outerHref` is the address of the link around the nodes. */
function drawn(nodes: readonly Inline[], outerHref?: string): (Node | string)[] {
  return nodes.map((node) => {
    if (node.type === 'text') return node.text
    if (node.type === 'break') return document.createElement('br')
    if (node.type === 'image' && linkedFileId(node.src) !== null) return smallPicture(node)
    const element = document.createElement('span')
    element.className = node.type === 'highlight' ? `highlight ${node.color}` : node.type
    if (node.type === 'code') element.textContent = node.text
    else if (node.type === 'image') {
      element.className = 'picture'
      element.textContent = node.alt || 'Picture'
      makeLink(element, outerHref ?? node.src)
    } else if (node.type === 'link') {
      element.append(...drawn(node.children, node.href))
      makeLink(element, node.href)
    } else element.append(...drawn(node.children, outerHref))
    return element
  })
}

function makeLink(element: HTMLElement, href: string): void {
  element.role = 'link'
  element.dataset.href = href
}

/** An empty placeholder. `showPictures` adds the picture once the app has sent it to the editor. */
function smallPicture({ src, alt }: ImageNode): HTMLElement {
  const holder = document.createElement('span')
  holder.className = 'small-picture'
  holder.role = 'button'
  holder.ariaLabel = alt || 'Picture'
  holder.dataset.href = src
  return holder
}
