import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { Inline } from '@fendles/core/note-text/document'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { recipeHistory } from '@fendles/core/recipes/records/recipeHistory'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { recipeRecords } from '../recipes/recipeRecords'
import type { AccountRows } from '../storage/accountRows'
import type { LibraryThing } from './libraryThings'
import { plain } from './markdownBlocks'

type TimesMade = {
  timesMade: { on: string; servings: number | null; note: string | null }[]
  madeWithoutDate: number
}

export function readTimesMade(
  rows: AccountRows,
  { thing }: Pick<LibraryThing, 'thing'>,
  zone: string,
): TimesMade {
  const { id, state, attributes } = thing
  const cooks = liveRecordsOf(recipeRecords(rows, id), 'occurrence').map(({ content }) => content)
  const count = recipeMadeCount({ state, attributes: parsedJson(attributes) })
  const { newestFirst, withoutDate } = recipeHistory(count, cooks)
  return {
    timesMade: newestFirst.map(({ occurredAt, cookingServings, note }) => ({
      on: dayKeyInZone(occurredAt, zone),
      servings: cookingServings,
      note,
    })),
    madeWithoutDate: withoutDate,
  }
}

export function timesMadeLines({ timesMade, madeWithoutDate }: TimesMade): Inline[][] {
  const times = madeWithoutDate === 1 ? 'once' : `${madeWithoutDate} times`
  return [
    ...timesMade.map(({ on, servings, note }) =>
      plain([on, servings && `serves ${servings}`, note].filter(Boolean).join(SEPARATOR)),
    ),
    ...(madeWithoutDate === 0 ? [] : [plain(`${startWithCapital(times)}, without a date`)]),
  ]
}
