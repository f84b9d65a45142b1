import { useRead } from '@fendles/app/base/library/useRead'
import { deviceFactRead } from '@fendles/client/reads/deviceFact'
import { parseSaveReceipt } from './saveReceiptRecord'
import { SAVE_RECEIPT_FACT } from './saveReceiptStore'

/** The last save on this phone, even if its message is no longer shown. */
export function useLastSave() {
  return useRead(deviceFactRead(SAVE_RECEIPT_FACT), ([fact]) =>
    parseSaveReceipt(fact?.value ?? null),
  )
}
