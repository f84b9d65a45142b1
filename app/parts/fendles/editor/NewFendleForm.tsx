import { newFendleColourLabel } from '@fendles/core/fendles/colourWording'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { fendleCreateProblem } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Row, SheetShell } from '@fendles/design'
import { createFendleFooterState } from '@fendles/design/sheets/footerStates'
import { useState } from 'react'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import { useCreateFendle, useUndoNewFendle } from '../fendleActions'
import { useFendleTree } from '../fendleReads'
import { ColourValue } from './ColourValue'
import { changeFendle } from './changeFendle'
import { FendleNameField } from './FendleNameField'
import { FendleParentSheet } from './FendleParentSheet'
import { parentPath } from './parentPath'

type Props = {
  /** The preselected parent. Null for the top level. */
  startIn: FendleId | null
  onCreated(id: string): void
}

export function NewFendleForm({ startIn, onCreated }: Props) {
  const { data: tree } = useFendleTree()
  const sharingOf = useFendleSharing()
  const createFendle = useCreateFendle()
  const undoNewFendle = useUndoNewFendle()
  const [name, setName] = useState('')
  const [parentId, setParentId] = useState(startIn)
  const [isChoosing, setChoosing] = useState(false)
  const [isCreating, setCreating] = useState(false)

  const parent = parentId === null ? null : (tree.byId.get(parentId) ?? null)
  const siblings = tree.childrenOf(parentId)
  const { label, enabled } = createFendleFooterState(name)
  const levels = 1 + (parentId ? pathToFendle(tree.byId, parentId).length : 0)
  // Don't check the name while the fendle is being created: once it exists, its own name would count as taken.
  const problem =
    enabled && !isCreating
      ? fendleCreateProblem({ name, parentId, parent, siblings, levels })
      : null
  const canCreate = enabled && problem === null && !isCreating

  async function create(): Promise<void> {
    if (!canCreate) return
    setCreating(true)
    const change = async () => {
      const id = await createFendle({ name, parentId })
      onCreated(id)
      return id
    }
    const did = `Created ${name.trim()}`
    if (!(await changeFendle({ change, undo: undoNewFendle, did }))) setCreating(false)
  }
  return (
    <SheetShell
      variant="editor"
      title="New fendle"
      buttons={[{ label, enabled: canCreate, onPress: () => create() }]}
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
          <ColourValue fendleId={parentId} wording={newFendleColourLabel(tree, parentId)} />
        }
      />
      <Row
        title="Place"
        // Everyone who sees the parent will see the new fendle too, as soon as it has a name.
        fact={parentId ? sharingOf(parentId)?.words : undefined}
        trailing={parentPath(tree, parentId)}
        chevron
        last
        onPress={() => setChoosing(true)}
      />
      <FendleParentSheet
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
