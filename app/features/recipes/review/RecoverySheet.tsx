import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { RecoveryQuestion } from './RecoveryQuestion'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Shows a recipe's changes that the server refused, and asks what to do with them. */
export function RecoverySheet({ opened, visible, onClose }: Props) {
  const [isBusy, setIsBusy] = useState(false)
  return (
    <AppSheet visible={visible} onClose={onClose} busy={isBusy}>
      <RecoveryQuestion opened={opened} isBusy={isBusy} onBusy={setIsBusy} onAnswered={onClose} />
    </AppSheet>
  )
}
