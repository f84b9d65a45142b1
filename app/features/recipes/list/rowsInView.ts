import type { RecipeRow } from '@fendles/client/recipes/recipesRead'
import { createContext } from 'react'

export const RowsInViewContext = createContext<ReadonlyMap<string, RecipeRow>>(new Map())
