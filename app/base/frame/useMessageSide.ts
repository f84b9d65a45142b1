import { openSheetCount } from '@fendles/design/sheets/openSheetCount'
import { useEffect, useState } from 'react'
import type { AppMessage, MessageSide } from './messageRules'

/** A sheet often closes just after a message appears. Wait this long before deciding that it stays open. */
const SHEET_CLOSE_WAIT_MS = 150

/**
 * Where to show the message, or null until that is decided. While a sheet is open, the message is
 * at the top, because the sheet's buttons are at the bottom.
 */
export function useMessageSide(message: AppMessage | null): MessageSide | null {
  const [placed, setPlaced] = useState<{ token: number; side: MessageSide } | null>(null)
  const token = message?.token
  const isAtFoot = message?.side === 'foot'
  useEffect(() => {
    if (token === undefined || !isAtFoot) return
    const isSheetOpen = () => openSheetCount.get() > 0
    const place = () => setPlaced({ token, side: isSheetOpen() ? 'top' : 'foot' })
    let timer = setTimeout(place, isSheetOpen() ? SHEET_CLOSE_WAIT_MS : 0)
    const stop = openSheetCount.subscribe(() => {
      clearTimeout(timer)
      // When a sheet closes, another one may open right after it, so wait before deciding.
      timer = setTimeout(place, isSheetOpen() ? 0 : SHEET_CLOSE_WAIT_MS)
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [token, isAtFoot])
  if (!isAtFoot) return message?.side ?? null
  return placed !== null && placed.token === token ? placed.side : null
}
