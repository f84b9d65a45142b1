import type { FendleId } from '@fendles/core/ids/recordId'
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
  return (
    <>
      <EditFendleSheet
        fendleId={subject?.kind === 'fendle' ? subject.id : null}
        onClose={onClose}
        onDeleted={onDeleted}
      />
      <NewFendleSheet
        parent={subject?.kind === 'new' ? subject : null}
        onClose={onClose}
        onCreated={onCreated}
      />
    </>
  )
}
