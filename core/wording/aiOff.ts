import { asLine, asSentence } from './typography'

type Needs = {
  plural?: boolean
  /** Also say where to turn AI processing on. */
  where?: boolean
}

const where = 'You can turn it on in Settings, under Privacy.'

export const aiOff = {
  line: 'AI processing is off',
  place: where,
  changeIt: 'You can change this at any time in Settings, under Privacy.',
  needs(feature: string, options: Needs = {}): string {
    const need = `${feature} ${options.plural ? 'need' : 'needs'} AI processing, which is off.`
    return options.where ? asSentence(`${need} ${where}`) : asLine(need)
  },
}
