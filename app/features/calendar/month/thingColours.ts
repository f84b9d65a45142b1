import { withAlpha } from '@fendles/design/colour/colourText'
import { eventColours } from '@fendles/design/colour/eventColours'
import type { Theme } from '@fendles/design/theme/theme'
import { type DayThing, isDone } from '../calendarDays'
import type { Mark } from './dayMark'

type Paint = { fill: string; ink: string; edge?: string; isDashed?: boolean }

/** A bar has no text, so its colour alone must make it stand out. */
export function barPaint(theme: Theme, thing: DayThing | Mark): Paint {
  const paint = thingPaint(theme, thing)
  if (typeof thing === 'string') return paint
  if (thing.kind === 'event') return { ...paint, fill: withAlpha(paint.ink, BAR_ALPHA) }
  return { ...paint, edge: withAlpha(theme.color.tertiary, isDone(thing) ? 0.3 : 0.6) }
}

const BAR_ALPHA = 0.65

export function thingPaint(theme: Theme, thing: DayThing | Mark): Paint {
  const { color } = theme
  if (thing === 'waiting') return { fill: withAlpha(color.tertiary, 0.2), ink: color.tertiary }
  if (thing === 'broken') {
    return { fill: 'transparent', ink: color.tertiary, edge: color.tertiary, isDashed: true }
  }
  if (thing.kind === 'event') return eventColours(theme, thing.event.colour)
  const ink = isDone(thing) ? color.tertiary : color.ink
  return { fill: color.card, ink, edge: color.hairlineOnCard }
}
