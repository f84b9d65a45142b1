import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { type Dispatch, useEffect } from 'react'
import type { BrowserAction } from './browserState'

export function useFendleFromLink(isStateLoaded: boolean, dispatch: Dispatch<BrowserAction>): void {
  const params = useLocalSearchParams<{ face?: string; parentId?: string; selectedId?: string }>()
  const parentId = fendleIdSchema.safeParse(params.parentId).data ?? null
  const selectedId = fendleIdSchema.safeParse(params.selectedId).data
  const face = params.face === 'library' ? 'library' : 'fendles'
  const hasFace = params.face !== undefined
  useEffect(() => {
    if (isStateLoaded && hasFace) dispatch({ type: 'face', face })
  }, [isStateLoaded, hasFace, face, dispatch])
  useEffect(() => {
    if (!isStateLoaded || (parentId === null && !selectedId)) return
    dispatch({ type: 'face', face: 'fendles' })
    dispatch({ type: 'explore', parentId, selectedId })
  }, [isStateLoaded, parentId, selectedId, dispatch])
}
