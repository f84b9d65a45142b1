import type { RecipeRow } from '@fendles/client/recipes/recipesRead'
import { createContext } from 'react'

/** The records of the recipes currently visible. Each tile derives what it needs. */
export const RowsInViewContext = createContext<ReadonlyMap<string, RecipeRow>>(new Map())
