import {
  type NoteProgress,
  noteProgressWording,
} from '@fendles/app/parts/notes/progress/noteProgress'
import type { FiledFendle } from '@fendles/client/reads/fendles/filingProgress'
import type { SectionTag } from '@fendles/core/editor-messages/pageSections'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { groupBy } from '@fendles/core/values/groupBy'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import type { Theme } from '@fendles/design/theme/theme'

/** A fendle that a note is on. */
export type TaggedFendle = {
  id: FendleId
  name: string
  /** The names of its parent fendles, outermost first. */
  above: string[]
  color: string | null
}

export type FendleChangeState = 'waiting' | 'refused' | 'changed elsewhere'

type Facts = {
  tagged: readonly TaggedFendle[]
  /** The Librarian chose the fendle but wasn't sure. */
  isGuess: boolean
  /** The server failed to file the note. */
  hasFailed: boolean
  progress: NoteProgress | null
  change: FendleChangeState | null
  isExpanded: boolean
}

/** The ids of buttons that aren't fendles. The tag of a fendle has the fendle's id. */
export const TAG = {
  more: 'more',
  fold: 'fold',
  add: 'add',
  keep: 'keep',
  fileAgain: 'file-again',
  unsent: 'unsent',
  refused: 'refused',
}

const PATH_SEPARATOR = ' › '
const MAX_SHOWN_FENDLES = 3

export function taggedFendles(
  fendles: readonly FiledFendle[],
  tree: FendleTree,
  theme: Pick<Theme, 'mode'>,
): TaggedFendle[] {
  return fendles.map(({ id, name, color }) => {
    const pigment = pigmentOfStoredColour(color)
    const above = pathToFendle(tree.byId, id).slice(0, -1)
    return {
      id,
      name,
      above: above.map((fendle) => fendle.name),
      color: pigment && fendleMark(theme, pigment.fill),
    }
  })
}

export function pathAbove({ above }: TaggedFendle): string {
  return above.join(PATH_SEPARATOR)
}

/**
 * The tags below a note's title. There is always at least one, so that the text below doesn't move when another tag
 * appears.
 */
export function noteTags({ tagged, isGuess, hasFailed, progress, change, isExpanded }: Facts) {
  // `NotePageBar` already says that the note is being filed.
  const isFiling = progress?.kind === 'sorting'
  const progressTags = progress && !isFiling ? [progressTag(progress)] : []
  // Don't show "Waiting to sync" for the fendles while the note itself is being sent or filed.
  const changeTags = change && !(change === 'waiting' && progress) ? [CHANGE_TAGS[change]] : []
  if (tagged.length > 0) {
    const guessTags = isGuess && !progress ? [KEEP_TAG] : []
    const shown = fendleTags(tagged, isExpanded)
    return [...shown, ...guessTags, ...progressTags, ...changeTags, addTag('')]
  }
  // Hide the button while the note is being sent, because the server may soon file the note itself.
  // Show it while the phone is offline, because the server can't file the note yet.
  const addTags = progress?.kind === 'sending' ? [] : [addTag(isFiling ? '' : 'Add to a fendle')]
  const againTags = hasFailed && !progress ? [AGAIN_TAG] : []
  return [...progressTags, ...changeTags, ...addTags, ...againTags]
}

function fendleTags(tagged: readonly TaggedFendle[], isExpanded: boolean): SectionTag[] {
  const namesakes = groupBy(tagged, ({ name }) => name.toLowerCase())
  const tags = tagged.map((one): SectionTag => {
    const { id, name, above, color } = one
    const isOnly = namesakes.get(name.toLowerCase())?.length === 1
    const text = isOnly ? name : [...above.slice(-1), name].join(PATH_SEPARATOR)
    const where = above.length > 0 ? `fendle in ${above.join(', ')}` : 'fendle'
    return { id, text, label: `${name}, ${where}`, color: color ?? undefined, isButton: true }
  })
  const hidden = tagged.length - MAX_SHOWN_FENDLES
  if (hidden <= 0) return tags
  if (isExpanded) return [...tags, button(TAG.fold, '', 'Show fewer fendles', { sign: 'fold' })]
  const label = hidden === 1 ? '1 more fendle' : `${hidden} more fendles`
  return [...tags.slice(0, MAX_SHOWN_FENDLES), button(TAG.more, `+${hidden}`, label)]
}

function progressTag(progress: NoteProgress): SectionTag {
  const wording = noteProgressWording(progress)
  if (progress.kind !== 'stuck') return quiet(wording, wording)
  return button(TAG.unsent, wording, `${wording}. Opens choices`, { tone: 'danger' })
}

function addTag(text: string): SectionTag {
  return button(TAG.add, text, 'Add to a fendle', { sign: 'add' })
}

function button(
  id: string,
  text: string,
  label: string,
  look: Partial<SectionTag> = {},
): SectionTag {
  return { id, text, label, isButton: true, ...look }
}

function quiet(text: string, label: string): SectionTag {
  return { id: text, text, label, tone: 'quiet', isButton: false }
}

const KEEP_TAG = button(TAG.keep, 'Keep here?', 'Best guess. Keep this note here')
const AGAIN_TAG = button(TAG.fileAgain, 'Try filing again', 'Try filing this note again')
const REFUSED_TAG = button(TAG.refused, 'Couldn’t move', 'Couldn’t move. Opens choices', {
  tone: 'danger',
})

const CHANGE_TAGS: Record<FendleChangeState, SectionTag> = {
  waiting: quiet('Waiting to sync', 'Fendle change waiting to sync'),
  refused: REFUSED_TAG,
  'changed elsewhere': REFUSED_TAG,
}
