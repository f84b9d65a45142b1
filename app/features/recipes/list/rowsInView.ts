import type { RecipeRow } from '@fendles/client/recipes/recipesRead'
import { createContext } from 'react'

/** All that is recorded of the recipes in view. Each tile makes of its own what it needs. */
export const RowsInViewContext = createContext<ReadonlyMap<string, RecipeRow>>(new Map())
