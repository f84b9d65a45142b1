import type { Mention } from '@fendles/client/reads/things/mentionsOfThing'
import { isJustTheLink } from '@fendles/core/links/linkTitles'
import { snippetText } from '@fendles/core/note-text/plainText'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { sentenceAround } from '@fendles/core/tasks/sentenceAround'

export function mentionWording(mention: Mention): string {
  return sentenceOf(mention) || displayTitleOf(mention)
}

function sentenceOf(mention: Mention): string | null {
  const { content } = mention
  const anchor = readAnchor(mention)
  const anchored = anchor && resolveBlockAnchor(content, anchor)
  const range = anchored && anchored.state !== 'drifted' ? sentenceAround(content, anchored) : null
  const sentence = range && content.slice(range.start, range.end)
  return sentence && !isJustTheLink(sentence) ? snippetText(sentence).trim() : null
}
