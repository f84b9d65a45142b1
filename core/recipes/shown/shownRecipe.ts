import type { LoadedRecipe } from '../reader/loadRecipe'

/** A recipe that has something to draw: a version, or the fields of an older recipe without one. */
export type ShownRecipe = Extract<LoadedRecipe, { status: 'ready' | 'legacy' }>

export function isShown(loaded: LoadedRecipe): loaded is ShownRecipe {
  return loaded.status === 'ready' || loaded.status === 'legacy'
}
