import { fendleColourLabel } from '@fendles/core/fendles/colourWording'
import { fendleRenameProblem } from '@fendles/core/fendles/fendleRules'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { Row } from '@fendles/design'
import { useState } from 'react'
import { type Fendle, useFendleTree } from '../fendleReads'
import { ColourValue } from './ColourValue'
import { FendleColourSheet } from './FendleColourSheet'
import { FendleIconSheet } from './FendleIconSheet'
import { FendleNameField } from './FendleNameField'
import { FendleParentSheet } from './FendleParentSheet'
import { OrderRow } from './OrderRow'
import { parentPath } from './parentPath'
import { useEditFendle } from './useEditFendle'
import { useTextDraft } from './useTextDraft'

export function FendleFacts({ fendle }: { fendle: Fendle }) {
  const { data: tree } = useFendleTree()
  const { rename, moveTo } = useEditFendle()
  const [open, setOpen] = useState<'icon' | 'colour' | 'place' | null>(null)
  const { id, parentId } = fendle
  const draft = useTextDraft(fendle.name, {
    save: (name) => rename(fendle, name),
    editOf: (text) => ({ kind: 'fendle name', id, text, over: fendle.name }),
  })
  const isInbox = isInboxFendle(fendle)
  const siblings = tree.childrenOf(parentId)
  const problem =
    draft.text === fendle.name ? null : fendleRenameProblem({ fendle, name: draft.text, siblings })
  const close = () => setOpen(null)
  return (
    <>
      {isInbox ? (
        <Row title={fendle.name} titleStyle="headline" />
      ) : (
        <FendleNameField
          name={draft.text}
          onChange={draft.type}
          problem={problem}
          onBlur={() => problem === null && void draft.leave()}
        />
      )}
      <Row title="Icon" trailing={fendle.icon || 'None'} chevron onPress={() => setOpen('icon')} />
      <Row
        title="Colour"
        trailingSlot={<ColourValue fendleId={id} wording={fendleColourLabel(tree, id)} />}
        // Nested fendles have the colour of their top-level fendle.
        {...(parentId === null && { chevron: true, onPress: () => setOpen('colour') })}
      />
      {!isInbox && (
        <>
          <Row
            title="Place"
            trailing={parentPath(tree, parentId)}
            chevron
            onPress={() => setOpen('place')}
          />
          <OrderRow fendle={fendle} />
        </>
      )}
      <FendleIconSheet fendle={fendle} visible={open === 'icon'} onClose={close} />
      <FendleColourSheet fendle={fendle} visible={open === 'colour'} onClose={close} />
      <FendleParentSheet
        fendle={fendle}
        parentId={parentId}
        visible={open === 'place'}
        onClose={close}
        onChoose={(chosenId) => {
          close()
          void moveTo(fendle, chosenId)
        }}
      />
    </>
  )
}
