import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { useState } from 'react'
import { useOnline } from '../../base/platform/useOnline'

/** What stands for a recipe where it is listed. */
export type RecipeLook =
  | { kind: 'picture'; url: string; onMissing(): void }
  | { kind: 'stillLife'; paintings: readonly IngredientArtId[] }
  /** Nobody knows yet which it will be. */
  | { kind: 'grey' }
  /** Set in type, with its name where there is room. */
  | { kind: 'cover' }

type Recipe = {
  /** A picture that our server keeps. */
  picture: string | null
  /** Of its ingredients, in their order; null until it has been read. */
  paintings: readonly IngredientArtId[] | null
}

const MAX_PAINTINGS = 3

/** The best of what there is. A picture that can't be shown is asked for again with the network. */
export function useRecipeLook({ picture, paintings }: Recipe): RecipeLook {
  const isOnline = useOnline()
  const [missing, setMissing] = useState<{ url: string; wasOnline: boolean } | null>(null)
  const isMissing = missing?.url === picture && missing?.wasOnline === isOnline
  if (picture !== null && !isMissing) {
    const onMissing = () => setMissing({ url: picture, wasOnline: isOnline })
    return { kind: 'picture', url: picture, onMissing }
  }
  if (paintings === null) return { kind: 'grey' }
  const different = [...new Set(paintings)]
  if (different.length > 0) {
    return { kind: 'stillLife', paintings: different.slice(0, MAX_PAINTINGS) }
  }
  return { kind: 'cover' }
}
