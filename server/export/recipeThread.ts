import { parentPort } from 'node:worker_threads'
import { type RecipeToExport, recipeWords } from './recipePage'

parentPort?.on('message', (recipe: RecipeToExport) => parentPort?.postMessage(recipeWords(recipe)))
