import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useEffect } from 'react'

export const openSheetCount = createObservableValue(0)

export function useCountOpenSheet(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    openSheetCount.set(openSheetCount.get() + 1)
    return () => openSheetCount.set(openSheetCount.get() - 1)
  }, [isOpen])
}
