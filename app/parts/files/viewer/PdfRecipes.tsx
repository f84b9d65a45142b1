import type { NoteAttachment } from '@fendles/core/wire/attachments'
import type { PdfCatalogRecipe } from '@fendles/core/wire/pdfDocument'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { factLine } from '@fendles/core/wording/factLine'
import { asLine } from '@fendles/core/wording/typography'
import { Row } from '@fendles/design'
import { useState } from 'react'
import { isAiConsentRequired } from '../../../base/api/aiConsent'
import { api } from '../../../base/api/api'
import { showMessage } from '../../../base/frame/appMessage'
import { useAiConsent } from '../../../base/person/aiConsent'
import { showAiOffMessage } from '../../../base/person/aiOffMessage'
import { ActionPill } from '../../documents/ActionPill'

type Props = { stored: NoteAttachment }

/** The recipes in a PDF, each of which the person can take into the library. */
export function PdfRecipes({ stored }: Props) {
  const recipes = stored.documentAnalysis?.recipes ?? []
  return recipes.map((recipe) => <PdfRecipe key={recipe.key} recipe={recipe} stored={stored} />)
}

function PdfRecipe({ recipe, stored }: Props & { recipe: PdfCatalogRecipe }) {
  const { key, title, chapter, startPage } = recipe
  const isAiOff = useAiConsent() === 'off'
  const [state, setState] = useState<'offered' | 'adding' | 'added'>('offered')

  async function add(): Promise<void> {
    setState('adding')
    setState((await addPdfRecipe(stored, recipe, add)) ? 'added' : 'offered')
  }
  return (
    <Row
      title={title}
      fact={factLine([chapter, startPage && `p. ${startPage}`]) ?? undefined}
      trailingSlot={
        isAiOff ? undefined : (
          <ActionPill
            label={LABELS[state]}
            accessibilityLabel={
              state === 'added' ? `${title} added to Recipes` : `Add ${title} to Recipes`
            }
            busy={state === 'adding'}
            disabled={state === 'added'}
            onPress={add}
          />
        )
      }
      testID={`pdf-recipe-${key}`}
    />
  )
}

const LABELS = { offered: 'Add to Recipes', adding: 'Adding…', added: 'Added' }

/** Gives whether the recipe is in the library now; else it has said why not. */
async function addPdfRecipe(
  { id, itemId: noteId }: NoteAttachment,
  { key, title }: PdfCatalogRecipe,
  tryAgain: () => Promise<void>,
): Promise<boolean> {
  const tell = (text: string) =>
    showMessage({
      kind: 'failure',
      text: asLine(text),
      action: { label: ACTION.tryAgain, onPress: tryAgain },
    })
  try {
    const { results } = await api.addPdfRecipes({ noteId, id, recipeKeys: [key] })
    const [result] = results
    if (result?.status === 'added') {
      showMessage({ kind: 'receipt', text: asLine(`Added ${result.title} to Recipes`) })
      return true
    }
    if (result?.status === 'already_added') {
      showMessage({ kind: 'receipt', text: asLine(`${title} is already in Recipes`) })
      return true
    }
    tell(result?.reason ?? `Couldn’t read ${title} from this PDF`)
  } catch (error) {
    if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading attachments'))
    else tell(`Couldn’t add ${title} right now`)
  }
  return false
}
