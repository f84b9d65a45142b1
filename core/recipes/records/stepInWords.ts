import type { StepLine } from './recordContents'

/** A step of which nothing is known but its words. */
export function stepInWords(text: string): StepLine {
  return { id: null, text, evidence: null, ingredientUses: null, equipmentIds: [], video: null }
}
