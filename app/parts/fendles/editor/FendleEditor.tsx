import type { FendleId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import {
  type ReviewSubject,
  TidyUpReviewSheet,
} from '../../librarian/change-sets/review/TidyUpReviewSheet'
import { EditFendleSheet } from './EditFendleSheet'
import { NewFendleSheet } from './NewFendleSheet'

/** An existing fendle, or a new one inside `parentId` (null for the top level). */
export type FendleEditorSubject =
  { kind: 'fendle'; id: FendleId } | { kind: 'new'; parentId: FendleId | null }

type Props = {
  /** Null if the editor is closed. */
  subject: FendleEditorSubject | null
  onClose(): void
  /** Called after `onClose`. */
  onCreated?(id: string): void
  /** Called after `onClose`. If the fendle's page is open, close it here. */
  onDeleted?(id: string): void
}

export function FendleEditor({ subject, onClose, onCreated, onDeleted }: Props) {
  const [review, setReview] = useState<ReviewSubject | null>(null)
  return (
    <>
      <EditFendleSheet
        fendleId={subject?.kind === 'fendle' ? subject.id : null}
        onClose={onClose}
        onDeleted={onDeleted}
        onFound={(found) => afterSheetDismissed(() => setReview(found))}
      />
      <NewFendleSheet
        parent={subject?.kind === 'new' ? subject : null}
        onClose={onClose}
        onCreated={onCreated}
      />
      <TidyUpReviewSheet subject={review} onClose={() => setReview(null)} />
    </>
  )
}
