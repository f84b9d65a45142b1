import type { StepLine } from './recordContents'

/** Creates a step that has only text. */
export function stepInWords(text: string): StepLine {
  return { id: null, text, evidence: null, ingredientUses: null, equipmentIds: [], video: null }
}
