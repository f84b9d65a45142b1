import { useHeldWhileClosing } from '@fendles/design/pickers/useHeldWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { NewFendleForm } from './NewFendleForm'

type Props = {
  /** Where it will lie. Null closes the sheet. */
  place: { parentId: string | null } | null
  onClose(): void
  onCreated?(id: string): void
}

export function NewFendleSheet({ place, onClose, onCreated }: Props) {
  const isOpen = place !== null
  const parentId = useHeldWhileClosing(isOpen, place?.parentId ?? null)
  return (
    <AppSheet visible={isOpen} onClose={onClose} backdropAccessibilityLabel="Make no fendle">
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
