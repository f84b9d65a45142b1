import { foldName } from '../ids/textFolding'

const FIRST_SENTENCE = /^[\s\S]*?(?:[.!?](?=\s|$)|[。！？])/

/** Whether a title only repeats the beginning of the text below it. */
export function titleRepeatsFirstSentence(title: string, preview: string): boolean {
  const sentence = FIRST_SENTENCE.exec(preview)?.[0] ?? preview
  const foldedTitle = foldName(title)
  const beginsIt = foldedTitle !== '' && foldName(sentence).startsWith(`${foldedTitle} `)
  return beginsIt || isSameTitle(title, sentence)
}

/** Whether a title begins with this sentence, or is a shortened form of it. */
export function titleBeginsWith(title: string, sentence: string): boolean {
  const words = foldName(sentence)
  return isSameTitle(title, sentence) || (words !== '' && foldName(title).startsWith(`${words} `))
}

/** Whether a title equals this text, or is a shortened form of it. */
export function isSameTitle(title: string, text: string): boolean {
  const [foldedTitle, words] = [foldName(title), foldName(text)]
  return (
    foldedTitle !== '' &&
    (title.endsWith('…') ? words.startsWith(foldedTitle) : words === foldedTitle)
  )
}
