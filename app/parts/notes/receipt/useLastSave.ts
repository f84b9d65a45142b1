import { useRead } from '@fendles/app/base/library/useRead'
import { libraryFactRead } from '@fendles/client/reads/libraryFactReads'
import { parseSaveReceipt } from './saveReceiptRecord'
import { SAVE_RECEIPT_FACT } from './saveReceiptStore'

/** The notes last saved on this device, even if Home's "Saved" message is gone. */
export function useLastSave() {
  return useRead(libraryFactRead(SAVE_RECEIPT_FACT), ([fact]) =>
    parseSaveReceipt(fact?.value ?? null),
  )
}
