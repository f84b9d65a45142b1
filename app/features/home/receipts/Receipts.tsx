import { openCatchUp } from '@fendles/app/base/frame/navigation/openCatchUp'
import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { openNewShape } from '@fendles/app/base/frame/navigation/openNewShape'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { ACTION } from '@fendles/core/wording/action'
import { newShape } from '@fendles/core/wording/newShape'
import { SheetShell } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import { Unfolding } from '../Unfolding'
import { type HomeReceipt, timeOf, useReceipts } from './useReceipts'

/** Says what the Librarian has done, and what happened while the person was away. */
export function Receipts({ now }: { now: Date }) {
  const { receipts, shape, undo, dismiss } = useReceipts(now)
  const [isListOpen, setListOpen] = useState(false)
  const hasReceipts = receipts.length > 0
  // Otherwise the list would open again by itself with the next receipt.
  if (isListOpen && !hasReceipts) setListOpen(false)
  return (
    <>
      <Unfolding value={shape}>
        {({ title, changeSetId, endedAt }) => (
          <MessageCard
            kind="receipt"
            text={title}
            maxLines={2}
            action={{
              label: ACTION.undo,
              onPress: () => openNewShape(changeSetId, { putBack: true }),
            }}
            door={{ label: newShape.whatChanged, onPress: () => openNewShape(changeSetId) }}
            onOpen={() => openNewShape(changeSetId)}
            onDismiss={() => dismiss({ [changeSetId]: endedAt })}
            testID="new-shape-receipt"
          />
        )}
      </Unfolding>
      <Unfolding value={hasReceipts ? receipts : null}>
        {(shown) => (
          <>
            <Card testID="receipts" padding={0}>
              <ReceiptRow
                receipts={shown}
                onOpen={openReceipt}
                onUndo={undo}
                onShowChanges={() => setListOpen(true)}
                onDismiss={(dismissed) =>
                  dismiss(Object.fromEntries(dismissed.map((one) => [one.id, timeOf(one)])))
                }
              />
            </Card>
            <ReceiptsSheet
              visible={isListOpen}
              receipts={shown}
              onOpen={(receipt) => {
                setListOpen(false)
                openReceipt(receipt)
              }}
              onUndo={undo}
              onClose={() => setListOpen(false)}
            />
          </>
        )}
      </Unfolding>
    </>
  )
}

function openReceipt(receipt: HomeReceipt): void {
  const filings = 'filings' in receipt ? receipt.filings : []
  const [filing, ...others] = filings
  if (!filing) openCatchUp()
  else if (others.length === 0) openNote(filing.noteId)
  else openFendle(receipt.id)
}

type ReceiptsSheetProps = {
  visible: boolean
  receipts: readonly HomeReceipt[]
  onOpen(receipt: HomeReceipt): void
  onUndo(receipt: HomeReceipt): void
  onClose(): void
}

function ReceiptsSheet({ visible, receipts, onOpen, onUndo, onClose }: ReceiptsSheetProps) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Done while you were away" onClose={onClose} testID="receipts-sheet">
        {receipts.map((receipt) => (
          <MessageLine
            key={receipt.id}
            kind="receipt"
            text={receipt.title}
            secondLine={'secondLine' in receipt ? receipt.secondLine : undefined}
            maxLines={'maxLines' in receipt ? receipt.maxLines : 2}
            action={{ label: ACTION.undo, onPress: () => onUndo(receipt) }}
            onOpen={() => onOpen(receipt)}
            separator={receipt !== receipts.at(-1)}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
