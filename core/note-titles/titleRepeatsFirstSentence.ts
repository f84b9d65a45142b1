import { foldName } from '../ids/textFolding'

const FIRST_SENTENCE = /^[\s\S]*?(?:[.!?](?=\s|$)|[。！？])/

export function titleRepeatsFirstSentence(title: string, preview: string): boolean {
  const sentence = FIRST_SENTENCE.exec(preview)?.[0] ?? preview
  const foldedTitle = foldName(title)
  const beginsIt = foldedTitle !== '' && foldName(sentence).startsWith(`${foldedTitle} `)
  return beginsIt || isSameTitle(title, sentence)
}

export function titleBeginsWith(title: string, sentence: string): boolean {
  const words = foldName(sentence)
  return isSameTitle(title, sentence) || (words !== '' && foldName(title).startsWith(`${words} `))
}

/** Also true if the title is the beginning of the text, cut off with "…". */
export function isSameTitle(title: string, text: string): boolean {
  const [foldedTitle, words] = [foldName(title), foldName(text)]
  return (
    foldedTitle !== '' &&
    (title.endsWith('…') ? words.startsWith(foldedTitle) : words === foldedTitle)
  )
}
