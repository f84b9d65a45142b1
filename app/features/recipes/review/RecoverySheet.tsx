import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { RecoveryQuestion } from './RecoveryQuestion'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Asks what to do with changes to a recipe that the server refused or that couldn't be sent. */
export function RecoverySheet({ opened, visible, onClose }: Props) {
  const [isBusy, setIsBusy] = useState(false)
  return (
    <AppSheet visible={visible} onClose={onClose} busy={isBusy}>
      <RecoveryQuestion opened={opened} isBusy={isBusy} onBusy={setIsBusy} onAnswered={onClose} />
    </AppSheet>
  )
}
