import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { useState } from 'react'
import { useOnline } from '../../base/platform/useOnline'

export type RecipeImage =
  | { kind: 'picture'; url: string; onMissing(): void }
  | { kind: 'stillLife'; paintings: readonly IngredientArtId[]; onMissing(): void }
  /** A placeholder until the recipe's ingredients are known. */
  | { kind: 'grey' }
  /** A coloured cover with an icon, if there is no image. */
  | { kind: 'cover' }

type Recipe = {
  /** The address of a picture on our server. */
  picture: string | null
  /** Null until the recipe's ingredients are known. */
  paintings: readonly IngredientArtId[] | null
}

const MAX_PAINTINGS = 3

/** An image that fails to load while offline is tried again once the device is online. */
export function useRecipeImage({ picture, paintings }: Recipe): RecipeImage {
  const isOnline = useOnline()
  const [missing, setMissing] = useState<readonly string[]>([])
  const keyOf = (image: string) => `${image} ${isOnline}`
  const isMissing = (image: string) => missing.includes(keyOf(image))
  const onMissing = (image: string) => () => setMissing((before) => [...before, keyOf(image)])
  if (picture !== null && !isMissing(picture)) {
    return { kind: 'picture', url: picture, onMissing: onMissing(picture) }
  }
  if (paintings === null) return { kind: 'grey' }
  const shown = [...new Set(paintings)].slice(0, MAX_PAINTINGS)
  const stillLife = shown.join()
  if (shown.length > 0 && !isMissing(stillLife)) {
    return { kind: 'stillLife', paintings: shown, onMissing: onMissing(stillLife) }
  }
  return { kind: 'cover' }
}
