import type { LibrarianAct } from '../wire/librarian'
import { textField } from './payloadFields'

type Act = Pick<LibrarianAct, 'opType' | 'payload'>

/** The existing fendle that the act moves a group of notes to. Null for other acts. */
export function existingFendleOf({ opType, payload }: Act): string | null {
  const isExisting = opType === 'file_cluster' && payload?.filesIntoExisting === true
  return isExisting ? textField(payload, 'existingCategoryId') : null
}

export function isNewFendleAct(act: Act): boolean {
  const isBuilding = act.opType === 'create_category' || act.opType === 'file_cluster'
  return isBuilding && existingFendleOf(act) === null
}

/** Whether the act removes an old fendle that the plan leaves empty. */
export function isRemovalAct({ opType }: Pick<Act, 'opType'>): boolean {
  return opType === 'delete_category'
}

export function isUnfilingAct({ opType }: Pick<Act, 'opType'>): boolean {
  return opType === 'unfile_items'
}

/** Whether the act unfiles notes, or removes a fendle that becomes empty only because of that. */
export function isPartOfUnfiling(act: Act): boolean {
  return isUnfilingAct(act) || (isRemovalAct(act) && act.payload?.ifUnfiled === true)
}
