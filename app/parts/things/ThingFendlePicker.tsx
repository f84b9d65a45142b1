import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { useClient } from '../../base/library/useClient'
import { ChooseFendlesSheet } from '../fendles/picker/ChooseFendlesSheet'
import { fileThingWithUndo } from './thingChanges'

type Props = {
  page: Pick<ThingOnPage, 'thing' | 'fendles'>
  visible: boolean
  onClose(): void
}

/** Preselects only the fendles that the thing itself is on, not those of its notes. */
export function ThingFendlePicker({ page: { thing, fendles }, visible, onClose }: Props) {
  const client = useClient()
  const { thingId } = thing
  const before = fendles.flatMap(({ fendleId, fromNoteId }) => (fromNoteId ? [] : [fendleId]))
  return (
    <ChooseFendlesSheet
      visible={visible}
      noteIds={null}
      currentIds={before}
      countedKind={thing.kind}
      onDone={(chosen) => {
        onClose()
        void fileThingWithUndo(client, { thingId, before, chosen })
      }}
      onClose={onClose}
    />
  )
}
