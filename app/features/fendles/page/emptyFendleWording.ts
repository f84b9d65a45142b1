import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { wordList } from '@fendles/core/wording/wordList'
import { type FendleLens, lensLabel } from './bodyItems'

type Chosen = {
  name: string
  lens: FendleLens
  /** What lies in its sub-fendles is left out. */
  onlyHere: boolean
  /** No notes, tasks or places are in its sub-fendles either. */
  isAllEmpty: boolean
  /** Those that have lists of their own, as far as anything of them is here. */
  kinds: readonly (keyof typeof libraryKinds)[]
}

type Wording = { headline: string; line: string; showAll?: string }

/** What a fendle's page says in the place of its rows. */
export function emptyFendleWording(chosen: Chosen): Wording {
  const { name, lens, onlyHere, isAllEmpty, kinds } = chosen
  if (lens !== 'all' && !isAllEmpty)
    return {
      headline: `No ${lensLabel(lens).toLowerCase()} left here`,
      line: `${name} still holds everything else.`,
      showAll: 'Show all',
    }
  if (onlyHere && !isAllEmpty)
    return {
      headline: `Nothing filed directly in ${name}`,
      line: 'Everything here is filed in a sub-fendle.',
      showAll: 'Show all saves',
    }
  if (kinds.length > 0)
    return {
      headline: 'No notes on this fendle yet',
      line: `It holds ${wordList(kinds.map((kind) => libraryKinds[kind].wording.many.toLowerCase()))}.`,
      showAll: onlyHere ? 'Show all saves' : undefined,
    }
  return {
    headline: 'Nothing on this fendle yet',
    line: 'Anything you file here shows up on this page.',
  }
}
