import type { FendleId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import {
  type ReviewSubject,
  TidyUpReviewSheet,
} from '../../librarian/change-sets/review/TidyUpReviewSheet'
import { EditFendleSheet } from './EditFendleSheet'
import { NewFendleSheet } from './NewFendleSheet'

/** What is edited: a fendle, or a new one that will lie in another (null for the top level). */
export type FendleEditorSubject =
  { kind: 'fendle'; id: FendleId } | { kind: 'new'; parentId: FendleId | null }

type Props = {
  /** Null while nothing is edited. */
  subject: FendleEditorSubject | null
  onClose(): void
  /** The new fendle is there, and the editor closed. */
  onCreated?(id: string): void
  /** It is deleted, and the editor closed: its own page has to be left. */
  onDeleted?(id: string): void
}

/** The sheet in which a fendle is made or changed. It rises over the screen that draws it. */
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
