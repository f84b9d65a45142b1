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
  return (
    <AppSheet visible={visible} onClose={onClose} backdropAccessibilityLabel="Close without saving">
      <SmartFendleForm fendle={fendle} onSaved={onClose} />
    </AppSheet>
  )
}
