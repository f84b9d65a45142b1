import type { ShoppingPlan } from '@fendles/client/writes/shopping/changeShoppingList'
import { recipeAmountHasNumber } from '@fendles/core/recipes/amounts/amountQuestions'
import {
  planChangeAmount,
  planMoveLine,
  planRemoveLine,
  planRenameLine,
  planSplitSource,
} from '@fendles/core/shopping/linesOfList'
import type { ShoppingAisle } from '@fendles/core/shopping/shoppingList'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useInnerPage } from '@fendles/design/sheets/useInnerPage'
import { useState } from 'react'
import { useClient } from '../../base/library/useClient'
import { phoneLocale } from '../../base/platform/phoneLocale'
import { typedAmount } from '../../parts/recipes/typedAmount'
import { changeList, removeFromListWithUndo } from '../../parts/shopping/shoppingActions'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import { LineDetails } from './LineDetails'
import { LineTextPage } from './LineTextPage'
import { MoveLinePage } from './MoveLinePage'
import type { LineToBuy } from './shoppingView'

type LinePage = 'details' | 'amount' | 'name' | 'aisle' | 'new aisle'

type Props = { line: LineToBuy | null; aisles: readonly ShoppingAisle[]; onClose(): void }

export function LineSheet({ line, onClose, ...props }: Props) {
  return (
    <AppSheet visible={line !== null} onClose={onClose} hideHandle>
      {line && <LineSheetPages key={line.id} line={line} onClose={onClose} {...props} />}
    </AppSheet>
  )
}

function LineSheetPages({ line, aisles, onClose }: Props & { line: LineToBuy }) {
  const client = useClient()
  const [page, setPage] = useState<LinePage>('details')
  const { id: lineId } = line

  async function change(plan: ShoppingPlan): Promise<void> {
    if (await changeList(client, plan)) onClose()
  }
  const back = () => setPage(page === 'new aisle' ? 'aisle' : 'details')
  useInnerPage(page !== 'details', back)

  switch (page) {
    case 'amount':
      return (
        <LineTextPage
          title={line.name}
          label={SHOPPING_WORDING.newAmount}
          hint={SHOPPING_WORDING.newAmountHint}
          text={line.ownAmount ?? ''}
          canBeEmpty
          problemOf={(text) => (amountOf(text) === undefined ? SHOPPING_WORDING.notAnAmount : null)}
          onSave={(text) =>
            change((context) =>
              planChangeAmount({ lineId, amount: amountOf(text) ?? null }, context),
            )
          }
          onBack={back}
        />
      )
    case 'name':
      return (
        <LineTextPage
          title={line.name}
          label={SHOPPING_WORDING.name}
          text={line.name}
          onSave={(name) => change((context) => planRenameLine({ lineId, name }, context))}
          onBack={back}
        />
      )
    case 'new aisle':
      return (
        <LineTextPage
          title={line.name}
          label={SHOPPING_WORDING.newAisleName}
          text=""
          onSave={(newName) =>
            change((context) => planMoveLine({ lineId, target: { newName } }, context))
          }
          onBack={back}
        />
      )
    case 'aisle':
      return (
        <MoveLinePage
          aisles={aisles}
          aisleId={line.aisleId}
          onMove={(target) => change((context) => planMoveLine({ lineId, target }, context))}
          onNewAisle={() => setPage('new aisle')}
          onBack={back}
        />
      )
    case 'details':
      return (
        <LineDetails
          line={line}
          onOpenPage={setPage}
          onSplit={(sourceId) =>
            changeList(client, (context) => planSplitSource(sourceId, context))
          }
          onRemove={async () => {
            const plan: ShoppingPlan = (context) => planRemoveLine(lineId, context)
            if (await removeFromListWithUndo(client, { plan, did: SHOPPING_WORDING.removed }))
              onClose()
          }}
          onClose={onClose}
        />
      )
  }
}

/** Null if the text is empty, undefined if it contains no valid amount. */
function amountOf(text: string) {
  if (text.trim() === '') return null
  const typed = typedAmount(text, phoneLocale())
  return typed.status === 'ok' && recipeAmountHasNumber(typed.value) ? typed.value : undefined
}
