import type { LoadedRecipe } from '../reader/loadRecipe'

/** A recipe that can be shown. "legacy" means that it has no versions yet. */
export type ShownRecipe = Extract<LoadedRecipe, { status: 'ready' | 'legacy' }>

export function isShown(loaded: LoadedRecipe): loaded is ShownRecipe {
  return loaded.status === 'ready' || loaded.status === 'legacy'
}
