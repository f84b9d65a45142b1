import { parentPort } from 'node:worker_threads'
import { buildRecipeTexts, type RecipeToFormat } from '../recipes/buildRecipeTexts'

parentPort?.on('message', (recipe: RecipeToFormat) =>
  parentPort?.postMessage(buildRecipeTexts(recipe)),
)
