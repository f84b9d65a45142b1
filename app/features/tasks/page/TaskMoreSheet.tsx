import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { CONVERT_TO_NOTE } from './ConvertOffer'

type Props = {
  title: string
  visible: boolean
  onClose(): void
  onMoveToNote(): void
  /** Only set for tasks with subtasks. */
  onConvertToNote?(): void
}

export function TaskMoreSheet({ title, visible, onClose, onMoveToNote, onConvertToNote }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title={title} onClose={onClose} testID="task-more-sheet">
        <Row
          title="Move to another note"
          onPress={onMoveToNote}
          last={onConvertToNote === undefined}
        />
        {onConvertToNote && <Row title={CONVERT_TO_NOTE} onPress={onConvertToNote} last />}
      </SheetShell>
    </AppSheet>
  )
}
