import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { type Dispatch, useEffect } from 'react'
import type { BrowserAction } from './browserState'

/** Opens what the link names, such as a level with a selected fendle, once the saved state has been restored. */
export function useFendleFromLink(isStateLoaded: boolean, dispatch: Dispatch<BrowserAction>): void {
  const asked = useLocalSearchParams<{ face?: string; parentId?: string; selectedId?: string }>()
  const parentId = fendleIdSchema.safeParse(asked.parentId).data ?? null
  const selectedId = fendleIdSchema.safeParse(asked.selectedId).data
  const face = asked.face === 'library' ? 'library' : 'fendles'
  const namesFace = asked.face !== undefined
  useEffect(() => {
    if (isStateLoaded && namesFace) dispatch({ type: 'face', face })
  }, [isStateLoaded, namesFace, face, dispatch])
  useEffect(() => {
    if (!isStateLoaded || (parentId === null && !selectedId)) return
    dispatch({ type: 'face', face: 'fendles' })
    dispatch({ type: 'explore', parentId, selectedId })
  }, [isStateLoaded, parentId, selectedId, dispatch])
}
