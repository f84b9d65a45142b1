export const FENDLE_READ_ONLY_CODE = 'fendle_read_only'
export const FENDLE_ACCESS_ENDED_CODE = 'fendle_access_ended'
const FENDLE_NEEDS_UPDATE_CODE = 'fendle_needs_update'
export const FENDLE_TAKE_OFF_REFUSED_CODE = 'fendle_take_off_refused'

export const FENDLE_ADD_REFUSAL_CODES = [
  FENDLE_READ_ONLY_CODE,
  FENDLE_ACCESS_ENDED_CODE,
  FENDLE_NEEDS_UPDATE_CODE,
  FENDLE_TAKE_OFF_REFUSED_CODE,
] as const

type FendleAddRefusalCode = (typeof FENDLE_ADD_REFUSAL_CODES)[number]

type FendleAddRefusal = {
  code: FendleAddRefusalCode
  fendleName: string
  ownerName: string | null
  /** False for another person's note. */
  noteIsInLibrary?: boolean
  /** Set if the refusal is about a new or moved fendle, not about a note. */
  about?: 'new-fendle' | 'fendle'
  how?: string
}

export function isFendleAddRefusal(code: string | null | undefined): code is FendleAddRefusalCode {
  return FENDLE_ADD_REFUSAL_CODES.some((known) => known === code)
}

export function fendleAddRefusalSentence(refusal: FendleAddRefusal): string {
  const { code, fendleName, noteIsInLibrary = true } = refusal
  const noteSentence = noteIsInLibrary ? ' The note is in your library.' : ''
  switch (code) {
    case FENDLE_READ_ONLY_CODE:
      if (refusal.about === 'new-fendle') {
        return `Not made in ${fendleName}. Sharing is paused for now.`
      }
      if (refusal.about === 'fendle') {
        return `Not moved into ${fendleName}. Sharing is paused for now.`
      }
      return `Not added to ${fendleName}. You can only read it.${noteSentence}`
    case FENDLE_ACCESS_ENDED_CODE:
      return `Not added to ${fendleName}. ${endOfAccess(refusal)}${noteSentence}`
    case FENDLE_NEEDS_UPDATE_CODE:
      if (refusal.about === 'new-fendle') {
        return 'Update Fendles to make a fendle in a shared fendle.'
      }
      if (refusal.about === 'fendle') {
        return 'Update Fendles to move a fendle into a shared fendle.'
      }
      return 'Update Fendles to add notes to a shared fendle.'
    case FENDLE_TAKE_OFF_REFUSED_CODE:
      return `Not taken off ${fendleName}. Only the person who saved a note, or the fendle's owner, can take it off.`
  }
}

function endOfAccess({ how, ownerName }: FendleAddRefusal): string {
  const owner = ownerName?.trim() || 'The owner'
  switch (how) {
    case 'left':
      return 'You left it.'
    case 'deleted':
      return `${owner} deleted the fendle.`
    case 'removed':
      return `${owner} removed you from it.`
    default:
      return `${owner} stopped sharing it.`
  }
}
