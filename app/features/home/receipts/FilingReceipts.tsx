import { Card } from '@fendles/design/cards/Card'
import { ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { useState } from 'react'
import { openFendle } from '../../../base/frame/navigation/openFendle'
import { openNote } from '../../../base/frame/navigation/openNote'
import { Unfolding } from '../Unfolding'
import { FilingReceiptsSheet } from './FilingReceiptsSheet'
import type { FilingReceipt } from './filingReceipts'
import { useFilingReceipts } from './useFilingReceipts'

/** Tells someone who comes back what was filed for them. */
export function FilingReceipts() {
  const { receipts, undo, dismiss } = useFilingReceipts()
  const [isListOpen, setListOpen] = useState(false)
  const hasReceipts = receipts.length > 0
  return (
    <Unfolding value={hasReceipts ? receipts : null}>
      {(shown) => (
        <>
          <Card testID="filing-receipts" padding={0}>
            <ReceiptRow
              receipts={shown}
              onOpen={openFiled}
              onUndo={undo}
              onWhatChanged={() => setListOpen(true)}
              onDismiss={dismiss}
            />
          </Card>
          <FilingReceiptsSheet
            visible={isListOpen && hasReceipts}
            receipts={shown}
            onOpen={(receipt) => {
              setListOpen(false)
              openFiled(receipt)
            }}
            onUndo={undo}
            onClose={() => setListOpen(false)}
          />
        </>
      )}
    </Unfolding>
  )
}

function openFiled({ id, filings: [filing, ...others] }: FilingReceipt): void {
  if (filing && others.length === 0) openNote(filing.noteId)
  else openFendle(id)
}
