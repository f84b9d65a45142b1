import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { type BrowserSort, browserSorts } from '@fendles/app/parts/fendles/browserSort'
import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import { OrderSheet } from '@fendles/app/parts/lists/OrderSheet'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type Dispatch, useState } from 'react'
import { BrowserBody } from './BrowserBody'
import type { BrowserColumns } from './browserColumns'
import type { BrowserAction, BrowserState } from './browserState'

type Props = {
  state: BrowserState
  dispatch: Dispatch<BrowserAction>
  columns: BrowserColumns
  isSearching: boolean
}

const sorts = Object.keys(browserSorts) as BrowserSort[]

/** The fendle tree, with the sheets for sorting and editing it. */
export function FendlesFace({ state, dispatch, ...body }: Props) {
  const [isSortOpen, setSortOpen] = useState(false)
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const [newFendleId, setNewFendleId] = useState<string | null>(null)
  const doors = {
    onOpenContents: openFendle,
    onEditFendle: (id: FendleId) => setEdited({ kind: 'fendle', id }),
    onCreateFendle: (within: FendleId | null) => setEdited({ kind: 'new', parentId: within }),
  }
  return (
    <>
      <BrowserBody
        {...body}
        state={state}
        dispatch={dispatch}
        doors={doors}
        newFendleId={newFendleId}
        onNewFendleShown={() => setNewFendleId(null)}
        onOpenSort={() => setSortOpen(true)}
      />
      <OrderSheet
        visible={isSortOpen}
        orders={sorts}
        labels={browserSorts}
        current={state.sort}
        onSelect={(sort) => dispatch({ type: 'sort', sort })}
        onClose={() => setSortOpen(false)}
        testID="browser-sort-sheet"
      />
      <FendleEditor subject={edited} onClose={() => setEdited(null)} onCreated={setNewFendleId} />
    </>
  )
}
