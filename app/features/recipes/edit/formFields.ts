import { RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import type { Section } from './editForm'

export type FormField = {
  field: string
  label: string
  maxLength: number
  width?: number | '100%'
  isAmount?: boolean
  unit?: string
  isProse?: boolean
  /** Whether to hide the field if it is empty and the person hasn't tapped its row yet. */
  isExtra?: boolean
  inputMode?: 'decimal'
}

const { shortText: maxLength, text } = RECIPE_LIMITS

export const FORM_SECTIONS: Record<
  Section,
  { add: string; rowName: string; fields: readonly FormField[] }
> = {
  ingredients: {
    add: 'Add an ingredient',
    rowName: 'ingredient',
    fields: [
      { field: 'amount', label: 'Amount', maxLength, width: 92, isAmount: true },
      { field: 'name', label: 'Ingredient', maxLength },
      { field: 'preparation', label: 'Chopped, melted…', maxLength, width: '100%', isExtra: true },
    ],
  },
  equipment: {
    add: 'Add equipment',
    rowName: 'equipment',
    fields: [
      { field: 'name', label: 'Equipment', maxLength },
      { field: 'size', label: 'Size', maxLength, width: 76 },
    ],
  },
  steps: {
    add: 'Add a step',
    rowName: 'step',
    fields: [
      { field: 'text', label: 'What to do', maxLength: text, isProse: true },
      {
        field: 'minutes',
        label: 'min',
        unit: 'min',
        maxLength: 12,
        width: 76,
        inputMode: 'decimal',
      },
    ],
  },
}
