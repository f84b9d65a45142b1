import { count } from '@fendles/core/wording/count'
import type { NoteThing } from './noteThings'
import { type SpecialThing, specialThing } from './thingState'

const NOUNS: Record<SpecialThing['kind'] | 'link', string> = {
  link: 'link',
  phone: 'number',
  email: 'email address',
  wifi: 'Wi-Fi network',
}

/** Larger numbers are shown as "99+", because the server stops after about a hundred links in a note. */
const MAX_COUNTED = 99

/** The tab label for things whose kind has no card of its own: "2 links, 1 number". */
export function otherCardLabel(things: readonly NoteThing[]): string {
  const kinds = things
    .filter(({ cardKind }) => cardKind === 'other')
    .map(({ named }) => (named && specialThing(named)?.kind) ?? 'link')
  return Object.entries(NOUNS)
    .map(([kind, noun]) => ({ n: kinds.filter((one) => one === kind).length, noun }))
    .filter(({ n }) => n > 0)
    .map(({ n, noun }) => {
      const counted = count(n, noun)
      return n > MAX_COUNTED ? counted.replace(String(n), `${MAX_COUNTED}+`) : counted
    })
    .join(', ')
}
