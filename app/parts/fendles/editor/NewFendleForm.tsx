import { newFendleColourLabel } from '@fendles/core/fendles/colourWording'
import { fendleCreateProblem } from '@fendles/core/fendles/fendleRules'
import { Row, SheetShell } from '@fendles/design'
import { createFendleFooterState } from '@fendles/design/sheets/footerStates'
import { useState } from 'react'
import { useCreateFendle, useUndoNewFendle } from '../fendleActions'
import { useFendleTree } from '../fendleReads'
import { ColourValue } from './ColourValue'
import { changeFendle } from './changeFendle'
import { FendleNameField } from './FendleNameField'
import { FendlePlaceSheet } from './FendlePlaceSheet'
import { placeWords } from './placeWords'

type Props = {
  /** The fendle that it lies in unless the person chooses another; null for the top level. */
  startIn: string | null
  onCreated(id: string): void
}

export function NewFendleForm({ startIn, onCreated }: Props) {
  const { data: tree } = useFendleTree()
  const createFendle = useCreateFendle()
  const undoNewFendle = useUndoNewFendle()
  const [name, setName] = useState('')
  const [parentId, setParentId] = useState(startIn)
  const [isChoosing, setChoosing] = useState(false)
  const [isCreating, setCreating] = useState(false)

  const parent = parentId === null ? null : (tree.byId.get(parentId) ?? null)
  const siblings = tree.childrenOf(parentId)
  const { label, enabled } = createFendleFooterState(name)
  const problem = enabled ? fendleCreateProblem({ name, parentId, parent, siblings }) : null
  const canCreate = enabled && problem === null && !isCreating

  async function create(): Promise<void> {
    if (!canCreate) return
    setCreating(true)
    const change = async () => {
      const id = await createFendle({ name, parentId })
      onCreated(id)
      return id
    }
    await changeFendle({ change, undo: undoNewFendle, did: `Created ${name.trim()}` })
    setCreating(false)
  }
  return (
    <SheetShell
      look="editor"
      title="New fendle"
      buttons={[{ label, enabled: canCreate, onPress: () => void create() }]}
      testID="new-fendle"
    >
      <FendleNameField
        name={name}
        onChange={setName}
        problem={problem}
        autoFocus
        onSubmit={() => void create()}
      />
      <Row
        title="Colour"
        trailingSlot={
          <ColourValue fendleId={parentId} words={newFendleColourLabel(tree, parentId)} />
        }
      />
      <Row
        title="Place"
        trailing={placeWords(tree, parentId)}
        chevron
        last
        onPress={() => setChoosing(true)}
      />
      <FendlePlaceSheet
        fendle={null}
        parentId={parentId}
        visible={isChoosing}
        onClose={() => setChoosing(false)}
        onChoose={(chosenId) => {
          setChoosing(false)
          setParentId(chosenId)
        }}
      />
    </SheetShell>
  )
}
