import type { FendleId } from '@fendles/core/ids/recordId'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { NewFendleForm } from './NewFendleForm'

type Props = {
  /** Null closes the sheet. */
  parent: { parentId: FendleId | null } | null
  onClose(): void
  onCreated?(id: string): void
}

export function NewFendleSheet({ parent, onClose, onCreated }: Props) {
  const isOpen = parent !== null
  const parentId = useLastValueWhileClosing(isOpen, parent?.parentId ?? null)
  return (
    <AppSheet
      visible={isOpen}
      onClose={onClose}
      backdropAccessibilityLabel="Close without creating a fendle"
    >
      <NewFendleForm
        startIn={parentId}
        onCreated={(id) => {
          onClose()
          onCreated?.(id)
        }}
      />
    </AppSheet>
  )
}
