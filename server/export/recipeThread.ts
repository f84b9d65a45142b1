import { parentPort } from 'node:worker_threads'
import { buildRecipeTexts, type RecipeToExport } from './recipePage'

parentPort?.on('message', (recipe: RecipeToExport) =>
  parentPort?.postMessage(buildRecipeTexts(recipe)),
)
