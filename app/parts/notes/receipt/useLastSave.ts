import { useRead } from '@fendles/app/base/library/useRead'
import { deviceFactRead } from '@fendles/client/reads/deviceFact'
import { parseSaveReceipt } from './saveReceiptRecord'
import { SAVE_RECEIPT_FACT } from './saveReceiptStore'

/** What was saved last on this phone, also when there is nothing to say of it any more. */
export function useLastSave() {
  return useRead(deviceFactRead(SAVE_RECEIPT_FACT), ([fact]) =>
    parseSaveReceipt(fact?.value ?? null),
  )
}
