import type { LibrarianAct } from '../wire/librarian'
import { textField } from './payloadFields'

type Act = Pick<LibrarianAct, 'opType' | 'payload'>

/** The fendle that a cluster of notes goes onto, where it isn't a new one. */
export function existingFendleOf({ opType, payload }: Act): string | null {
  const isExisting = opType === 'file_cluster' && payload?.filesIntoExisting === true
  return isExisting ? textField(payload, 'existingCategoryId') : null
}

export function isNewFendleAction(act: Act): boolean {
  const isBuilding = act.opType === 'create_category' || act.opType === 'file_cluster'
  return isBuilding && existingFendleOf(act) === null
}

/** Takes away an old fendle that the new shape left empty. */
export function isRemovalAction({ opType }: Pick<Act, 'opType'>): boolean {
  return opType === 'delete_category'
}

/** Takes notes that fit nowhere off their fendles. */
export function isUnfileAction({ opType }: Pick<Act, 'opType'>): boolean {
  return opType === 'unfile_items'
}

/** Has no place in a new shape if the notes that fit nowhere keep their fendles. */
export function isForUnfiling(act: Act): boolean {
  return isUnfileAction(act) || (isRemovalAction(act) && act.payload?.ifUnfiled === true)
}
