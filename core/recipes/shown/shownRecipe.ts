import type { LoadedRecipe } from '../reader/loadRecipe'

/** A recipe that can be shown: a version, or the fields of an older recipe without versions. */
export type ShownRecipe = Extract<LoadedRecipe, { status: 'ready' | 'legacy' }>

export function isShown(loaded: LoadedRecipe): loaded is ShownRecipe {
  return loaded.status === 'ready' || loaded.status === 'legacy'
}
