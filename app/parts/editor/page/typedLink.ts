import type { Transaction } from '@codemirror/state'
import { openerFor } from '@fendles/app/base/links/linkOpener'
import { noteIdOfAddress } from '@fendles/core/links/noteLinks'
import { styledOn } from '@fendles/core/note-text/letters'

/** The link, such as "[menu](https://a.example)", whose last parenthesis has just been typed. */
export function typedLink(transaction: Transaction): { from: number; href: string } | undefined {
  const { newDoc, newSelection } = transaction
  const { head } = newSelection.main
  if (!transaction.isUserEvent('input.type') || newDoc.sliceString(head - 1, head) !== ')')
    return undefined
  const { text, from: start } = newDoc.lineAt(head)
  for (const words of styledOn(text)) {
    const { from, to, wordsFrom } = words
    if (words.style === 'link' && start + to === head && wordsFrom > from)
      return { from: start + from, href: words.href }
  }
}

/**
 * In "[λx. x smokes](John)", the words in parentheses aren't an address, and a link would only hide them. So this escapes
 * the bracket.
 */
export function escapeLinkToNowhere(transaction: Transaction) {
  const link = typedLink(transaction)
  if (!link || openerFor(link.href) || noteIdOfAddress(link.href)) return []
  return [{ from: link.from, insert: '\\' }]
}
