import { asLine, asSentence } from './typography'

type Needs = {
  /** The feature's name takes a plural verb: "Writing tools". */
  plural?: boolean
  /** Also say where AI processing is turned on. */
  where?: boolean
}

const where = 'You can turn it on in Settings, under Privacy.'

/** What the app says where a feature waits for AI processing, which the person has turned off. */
export const aiOff = {
  line: 'AI processing is off',
  place: where,
  changeIt: 'You can change this at any time in Settings, under Privacy.',
  needs(feature: string, options: Needs = {}): string {
    const need = `${feature} ${options.plural ? 'need' : 'needs'} AI processing, which is off.`
    return options.where ? asSentence(`${need} ${where}`) : asLine(need)
  },
}
