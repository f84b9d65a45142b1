import { openCatchUp } from '@fendles/app/base/frame/navigation/openCatchUp'
import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { openNewShape } from '@fendles/app/base/frame/navigation/openNewShape'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { ACTION } from '@fendles/core/wording/action'
import { newShape } from '@fendles/core/wording/newShape'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { useState } from 'react'
import type { HomeSectionProps } from '../HomeSectionProps'
import { Unfolding } from '../Unfolding'
import { ReceiptsSheet } from './ReceiptsSheet'
import { type HomeReceipt, timeOf, useReceipts } from './useReceipts'

/** Says what the Librarian has done, and what happened while the person was away. */
export function Receipts({ now }: HomeSectionProps) {
  const { receipts, shape, undo, dismiss } = useReceipts(now)
  const [isListOpen, setListOpen] = useState(false)
  const hasReceipts = receipts.length > 0
  return (
    <>
      <Unfolding value={shape}>
        {({ title, changeSetId, endedAt }) => (
          <Card padding={0}>
            <MessageLine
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
          </Card>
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
              visible={isListOpen && hasReceipts}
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
