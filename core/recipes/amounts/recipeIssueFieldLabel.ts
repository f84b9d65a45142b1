import type { RecipeVersion } from '../records/recordContents'

const LABELS: ReadonlyMap<string, string> = new Map([
  ['ingredient', 'Ingredient'],
  ['ingredients', 'Ingredients'],
  ['equipment', 'Equipment'],
  ['step', 'Step'],
  ['steps', 'Instructions'],
  ['yield', 'Servings'],
  ['title', 'Recipe name'],
  ['source', 'Source'],
  ['video', 'Video'],
])

type Version = Pick<RecipeVersion, 'ingredients' | 'equipment' | 'steps'>

/** Names the part of a recipe that an issue is about: "Step 3" for "step:" and its id, or the ingredient's text. */
export function recipeIssueFieldLabel(field: string, versions: readonly Version[] = []): string {
  const [kind = '', id] = field.split(':', 2)
  const label = LABELS.get(kind) ?? 'Recipe details'
  if (!id) return label
  if (kind === 'step') {
    const index = versions
      .map(({ steps }) => steps.findIndex((step) => step.id === id))
      .find((found) => found >= 0)
    return index === undefined ? label : `${label} ${index + 1}`
  }
  if (kind !== 'ingredient' && kind !== 'equipment') return label
  const lines = versions.flatMap<{ id: string | null; text: string }>((version) =>
    kind === 'ingredient' ? version.ingredients : version.equipment,
  )
  return lines.find((line) => line.id === id)?.text.trim() || label
}
