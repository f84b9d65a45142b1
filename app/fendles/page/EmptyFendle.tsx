import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { type FendleLens, lensLabel } from './fendleBody'

type Chosen = { name: string; lens: FendleLens; onlyHere: boolean }

/** Stands in the place of the rows where a fendle, or what was chosen of it, has none. */
export function EmptyFendle({ onShowAll, ...chosen }: Chosen & { onShowAll(): void }) {
  const { showAll, ...words } = wordsOf(chosen)
  const action = showAll === undefined ? undefined : { label: showAll, onPress: onShowAll }
  return <EmptyState glyph={FendlesIcon} {...words} action={action} testID="fendle-empty" />
}

type Words = { headline: string; line: string; showAll?: string }

function wordsOf({ name, lens, onlyHere }: Chosen): Words {
  if (lens !== 'all')
    return {
      headline: `No ${lensLabel(lens).toLowerCase()} left here`,
      line: `${name} still holds everything else.`,
      showAll: 'Show all',
    }
  if (onlyHere)
    return {
      headline: `Nothing filed directly in ${name}`,
      line: 'Everything here is filed in a sub-fendle.',
      showAll: 'Show all saves',
    }
  return {
    headline: 'Nothing on this fendle yet',
    line: 'Anything you file here shows up on this page.',
  }
}
