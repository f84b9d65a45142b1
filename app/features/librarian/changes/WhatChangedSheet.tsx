import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { ChangeList } from './ChangeList'
import { useChanges } from './useChanges'
import { useUndo } from './useUndo'

type Props = { visible: boolean; onClose(): void }

export function WhatChangedSheet({ visible, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <Changes onClose={onClose} />
    </AppSheet>
  )
}

function Changes({ onClose }: Pick<Props, 'onClose'>) {
  return <ChangeList {...useChanges()} {...useUndo()} onClose={onClose} />
}
