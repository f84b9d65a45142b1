import { foldName } from '../ids/textFolding'

const FIRST_SENTENCE = /^[\s\S]*?(?:[.!?](?=\s|$)|[。！？])/

/** Whether a title says no more than the text under it begins with. */
export function titleRepeatsFirstSentence(title: string, preview: string): boolean {
  const sentence = FIRST_SENTENCE.exec(preview)?.[0] ?? preview
  const said = foldName(title)
  const beginsIt = said !== '' && foldName(sentence).startsWith(`${said} `)
  return beginsIt || saysTheSame(title, sentence)
}

/** Whether a title begins with this sentence, or was cut within it. */
export function titleHoldsSentence(title: string, sentence: string): boolean {
  const words = foldName(sentence)
  return saysTheSame(title, sentence) || (words !== '' && foldName(title).startsWith(`${words} `))
}

/** Whether a title is this text, which may go on where the title was cut. */
export function saysTheSame(title: string, text: string): boolean {
  const [said, words] = [foldName(title), foldName(text)]
  return said !== '' && (title.endsWith('…') ? words.startsWith(said) : words === said)
}
