import { useUnsavedEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SmartFendleForm } from './SmartFendleForm'
import type { SmartFendle } from './smartFendleReads'

type Props = {
  visible: boolean
  /** Null for a new smart fendle. */
  fendle: SmartFendle | null
  onClose(): void
}

export function SmartFendleSheet({ visible, fendle, onClose }: Props) {
  const { hasEdits, onEdits, discardAfterAsking } = useUnsavedEdits()
  return (
    <AppSheet
      visible={visible}
      busy={hasEdits}
      onClose={() => discardAfterAsking(onClose)}
      backdropAccessibilityLabel="Close without saving"
    >
      <SmartFendleForm fendle={fendle} onEdits={onEdits} onSaved={onClose} />
    </AppSheet>
  )
}
