import { idFrom } from '@fendles/core/ids/recordId'
import { textField } from '@fendles/core/librarian/payloadFields'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { factLine } from '@fendles/core/wording/factLine'
import { useFendleSharing } from '../sharing/useFendleSharing'

/** Says who sees the fendles to which an act leads: whoever says yes shows it to them. */
export function useSeenBy(): (act: Pick<LibrarianAct, 'facts' | 'payload'>) => string | null {
  const sharingOf = useFendleSharing()
  return ({ facts, payload }) => {
    // A new fendle is seen by those who see the one that it lies in.
    const parentId = textField(payload, 'parentId')
    const ids = [...facts.to.map(({ id }) => id), ...(parentId ? [idFrom(parentId)] : [])]
    return factLine([...new Set(ids.map((id) => sharingOf(id)?.words))])
  }
}
