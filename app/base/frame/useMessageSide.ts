import { openSheets } from '@fendles/design/sheets/openSheets'
import { useEffect, useState } from 'react'
import type { AppMessage, MessageSide } from './messageRules'

/** By then, a sheet that closes with what is told has begun to. */
const SHEET_LEAVES_MS = 150

/**
 * Where the message shows; null for the moment until that is known. A sheet that stays open has its
 * buttons at the foot, and the message keeps clear of them for as long as it is open.
 */
export function useMessageSide(message: AppMessage | null): MessageSide | null {
  const [placed, setPlaced] = useState<{ token: number; side: MessageSide } | null>(null)
  const token = message?.token
  const isAtFoot = message?.side === 'foot'
  useEffect(() => {
    if (token === undefined || !isAtFoot) return
    const isSheetOpen = () => openSheets.get() > 0
    const place = () => setPlaced({ token, side: isSheetOpen() ? 'top' : 'foot' })
    let timer = setTimeout(place, isSheetOpen() ? SHEET_LEAVES_MS : 0)
    const stop = openSheets.subscribe(() => {
      clearTimeout(timer)
      // One that closes may make way for the next.
      timer = setTimeout(place, isSheetOpen() ? 0 : SHEET_LEAVES_MS)
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [token, isAtFoot])
  if (!isAtFoot) return message?.side ?? null
  return placed !== null && placed.token === token ? placed.side : null
}
