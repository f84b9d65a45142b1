import type { Block } from '@fendles/core/note-text/document'
import { isBlock, keepsLineBreaks, wrapsBlocks } from './drawnElements'

/**
 * Puts code with several lines into a `pre`. Some websites do without, and the lines would be joined. Links stay as they
 * are, because a `pre` would lose the address.
 */
export function wrapLinesOfCode(page: Document): void {
  for (const code of page.querySelectorAll<HTMLElement>('code:not(pre *, a *)')) {
    if (wrapsBlocks(code)) continue
    if (!keepsLineBreaks(code)) {
      // Only `br` begins a line there.
      code.innerHTML = code.innerHTML.replace(/\s+/g, ' ').replace(/ ?(<br[^>]*>) ?/g, '$1')
    }
    for (const lineBreak of code.querySelectorAll('br')) lineBreak.replaceWith('\n')
    if (!code.textContent.trim().includes('\n')) continue
    const block = page.createElement('pre')
    code.replaceWith(block)
    block.append(code)
  }
}

export function codeOf(element: Element): Block {
  // Chats and manuals put a "Copy" button next to the code. Buttons in the code itself are words of it.
  for (const copyButton of element.querySelectorAll('button:not(code *)')) copyButton.remove()
  for (const lineBreak of element.querySelectorAll('br')) lineBreak.replaceWith('\n')
  // Some old websites have whole pages in a `pre`, with tables.
  for (const cell of element.querySelectorAll('td:not(:last-child)')) cell.append('\t')
  // Starts with the last, so that a line in another one is ended only once.
  const isLine = (part: Element) => isBlock(part) || part.localName === 'tr'
  const lines = [...element.querySelectorAll('*')].filter(isLine).reverse()
  for (const line of lines) if (!line.textContent.endsWith('\n')) line.append('\n')
  for (const line of lines) {
    if (/[^\n]$/.test(line.previousSibling?.textContent ?? '')) line.before('\n')
  }
  const named = element.querySelector('[class*=language-]') ?? element
  const lang = /language-([\w+#-]+)/.exec(named.className)?.[1] ?? ''
  return { type: 'code', lang, text: (element.textContent ?? '').replace(/\n$/, '') }
}

/** Some websites show code as a table with a row for each line. */
export function hasLineNumber(cell: Element): boolean {
  return [cell, ...cell.children].some((part) => part.matches('[data-line-number]'))
}

/** The line of code in a row, without its number. */
export function codeInRow(cells: readonly Element[]): string {
  return cells
    .filter(
      (cell) => !['', cell.getAttribute('data-line-number')].includes(cell.textContent.trim()),
    )
    .map((cell) => cell.textContent.replace(/\n$/, ''))
    .join('\t')
}

/** Whether the cell only numbers the lines of the code beside it. */
export function isLineNumbers({ textContent }: Element): boolean {
  const numbers = textContent.trim().split(/\s+/).map(Number)
  return (
    numbers.length > 1 && numbers.every((number, index) => number === Number(numbers[0]) + index)
  )
}
