import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { type Dispatch, useEffect } from 'react'
import type { BrowserAction } from './browserState'

/** Goes to the level and fendle that a link names, from where the person left the browser. */
export function useSpotOfLink(isOpen: boolean, dispatch: Dispatch<BrowserAction>): void {
  const asked = useLocalSearchParams<{ parentId?: string; selectedId?: string }>()
  const parentId = fendleIdSchema.safeParse(asked.parentId).data ?? null
  const selectedId = fendleIdSchema.safeParse(asked.selectedId).data
  useEffect(() => {
    if (!isOpen || (parentId === null && !selectedId)) return
    dispatch({ type: 'explore', parentId, selectedId })
  }, [isOpen, parentId, selectedId, dispatch])
}
