import { idFrom } from '@fendles/core/ids/recordId'
import { textField } from '@fendles/core/librarian/payloadFields'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { factLine } from '@fendles/core/wording/factLine'
import { useFendleSharing } from '../sharing/useFendleSharing'

/** Returns a function that says who can see the target fendles of an act. */
export function useSeenBy(): (act: Pick<LibrarianAct, 'facts' | 'payload'>) => string | null {
  const sharingOf = useFendleSharing()
  return ({ facts, payload }) => {
    // A new fendle is visible to everybody who can see its parent.
    const parentId = textField(payload, 'parentId')
    const ids = [...facts.to.map(({ id }) => id), ...(parentId ? [idFrom(parentId)] : [])]
    return factLine([...new Set(ids.map((id) => sharingOf(id)?.words))])
  }
}
