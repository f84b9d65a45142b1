import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { Row } from '@fendles/design'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { type Fendle, useDeletedFendles } from '../fendleReads'
import { NewFendleSheet } from './NewFendleSheet'
import { RecentChangesSheet } from './RecentChangesSheet'
import { useAskToDeleteFendle } from './useAskToDeleteFendle'
import { useEditFendle } from './useEditFendle'
import { useFillFendle } from './useFillFendle'

type Props = {
  fendle: Fendle
  onDeleted(): void
  onFound(changeSetId: string): void
}

export function FendleActionRows({ fendle, onDeleted, onFound }: Props) {
  const { danger, tertiary } = useTheme().color
  const { setPinned } = useEditFendle()
  const askToDelete = useAskToDeleteFendle()
  const { data: deleted } = useDeletedFendles()
  const fill = useFillFendle(fendle, onFound)
  const [open, setOpen] = useState<'new' | 'changes' | null>(null)
  const close = () => setOpen(null)
  const isInbox = isInboxFendle(fendle)
  const isPinned = fendle.pinnedAt !== null
  return (
    <>
      <SheetSectionRule />
      {!isInbox && (
        <Row
          title={fill.row.label}
          titleColor={fill.row.disabled ? tertiary : undefined}
          onPress={fill.find}
          testID="fendle-fill"
        />
      )}
      <Row
        title={isPinned ? 'Unpin' : 'Pin'}
        last={isInbox && deleted.length === 0}
        onPress={() => setPinned(fendle, !isPinned)}
      />
      {!isInbox && <Row title="New fendle inside" onPress={() => setOpen('new')} />}
      {deleted.length > 0 && (
        <Row title="Recent changes" chevron last={isInbox} onPress={() => setOpen('changes')} />
      )}
      {!isInbox && (
        <Row
          title="Delete fendle"
          titleColor={danger}
          last
          onPress={() => askToDelete(fendle, onDeleted)}
        />
      )}
      <NewFendleSheet parent={open === 'new' ? { parentId: fendle.id } : null} onClose={close} />
      <RecentChangesSheet visible={open === 'changes'} onClose={close} />
    </>
  )
}
