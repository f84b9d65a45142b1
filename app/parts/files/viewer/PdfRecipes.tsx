import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { NoteAttachment } from '@fendles/core/wire/attachments'
import type { PdfCatalogRecipe } from '@fendles/core/wire/pdfDocument'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { factLine } from '@fendles/core/wording/factLine'
import { asLine } from '@fendles/core/wording/typography'
import { Row } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useState } from 'react'

type Props = { stored: NoteAttachment }

export function PdfRecipes({ stored }: Props) {
  const recipes = stored.documentAnalysis?.recipes ?? []
  return recipes.map((recipe) => <PdfRecipe key={recipe.key} recipe={recipe} stored={stored} />)
}

function PdfRecipe({ recipe, stored }: Props & { recipe: PdfCatalogRecipe }) {
  const { key, title, chapter, startPage } = recipe
  const isAiOff = useAiConsent() === 'off'
  const [state, setState] = useState<State>('offered')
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
            onPress={() => addPdfRecipe(stored, recipe, setState)}
          />
        )
      }
      wrapsSlot
      testID={`pdf-recipe-${key}`}
    />
  )
}

type State = 'offered' | 'adding' | 'added'

const LABELS: Record<State, string> = {
  offered: 'Add to Recipes',
  adding: 'Adding…',
  added: 'Added',
}

async function addPdfRecipe(
  stored: NoteAttachment,
  recipe: PdfCatalogRecipe,
  setState: (state: State) => void,
): Promise<void> {
  const { id, itemId: noteId } = stored
  const { key, title } = recipe
  const tryAgain = () => addPdfRecipe(stored, recipe, setState)
  const tell = (text: string) => {
    const action = { label: ACTION.tryAgain, onPress: tryAgain }
    showMessage({ kind: 'failure', text: asLine(text), action })
  }
  const added = (text: string) => {
    setState('added')
    showMessage({ kind: 'receipt', text: asLine(text) })
  }
  setState('adding')
  try {
    const [result] = (await api.addPdfRecipes({ noteId, id, recipeKeys: [key] })).results
    if (result?.status === 'added') return added(`Added ${result.title} to Recipes`)
    if (result?.status === 'already_added') return added(`${title} is already in Recipes`)
    tell(result?.reason ?? `Couldn’t read ${title} from this PDF`)
  } catch (error) {
    if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading attachments'))
    else tell(`Couldn’t add ${title} right now`)
  }
  setState('offered')
}
