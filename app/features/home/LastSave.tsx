import { fendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import { removeFoundTasks, restoreFoundTasks } from '@fendles/client/writes/checklists/foundTasks'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { useState } from 'react'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { openNote } from '../../base/frame/navigation/openNote'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { MoveToFendleSheet } from '../../parts/fendles/picker/MoveToFendleSheet'
import { useChangeNoteFendles } from '../../parts/notes/filing/useChangeNoteFendles'
import type { SaveReceipt } from '../../parts/notes/receipt/saveReceipt'
import { type SaveFinds, useSaveFinds } from '../../parts/notes/receipt/useSaveFinds'
import { useSaveReceipt } from '../../parts/notes/receipt/useSaveReceipt'
import { Unfolding } from './Unfolding'

export function LastSave({ zone }: { zone: string }) {
  const [move, setMove] = useState<{ noteId: NoteId; isOpen: boolean } | null>(null)
  return (
    <>
      <Unfolding value={useSaveReceipt(zone)}>
        {(receipt) => (
          <SaveReceiptRow
            receipt={receipt}
            onMove={(noteId) => setMove({ noteId, isOpen: true })}
          />
        )}
      </Unfolding>
      <Unfolding value={useSaveFinds()}>{(finds) => <FoundTasksRow finds={finds} />}</Unfolding>
      {/* Outside the receipt, which may disappear while the person is still choosing. */}
      {move && (
        <MoveNoteSheet
          noteId={move.noteId}
          visible={move.isOpen}
          onClose={() => setMove({ ...move, isOpen: false })}
        />
      )}
    </>
  )
}

type SaveReceiptRowProps = { receipt: SaveReceipt; onMove(noteId: NoteId): void }

export function SaveReceiptRow({ receipt: { noteIds, wording }, onMove }: SaveReceiptRowProps) {
  const [first, ...others] = noteIds
  const noteId = others.length === 0 ? first : undefined
  return (
    <MessageCard
      kind="receipt"
      text={wording}
      action={noteId && { label: 'Move', onPress: () => onMove(noteId) }}
      onOpen={noteId && (() => openNote(noteId))}
      announce
      testID="save-receipt"
    />
  )
}

/** Reports the tasks that were found in the last saved notes. Removing them doesn't change the notes. */
function FoundTasksRow({ finds }: { finds: SaveFinds }) {
  const client = useClient()
  const { noteIds, title } = finds
  const [noteId, ...others] = noteIds
  const tasks = count(finds.count, 'task')

  const remove = () =>
    changeWithMessage({
      change: () => client.write(removeFoundTasks, noteIds),
      undo: (removed) => client.write(restoreFoundTasks, removed),
      did: `Removed ${tasks}`,
      failed: failure({ verb: 'remove', object: 'that' }),
    })

  return (
    <MessageCard
      kind="receipt"
      text={`${tasks} found${title === null ? '' : ` in ${title}`}`}
      action={{ label: 'Remove', onPress: remove }}
      onOpen={noteId && others.length === 0 ? () => openNote(noteId) : undefined}
      announce
    />
  )
}

type MoveNoteSheetProps = { noteId: NoteId; visible: boolean; onClose(): void }

function MoveNoteSheet({ noteId, visible, onClose }: MoveNoteSheetProps) {
  const { data: fendles } = useRead(fendlesOfNoteRead(noteId))
  const currentIds = fendles.map(({ id }) => id)
  const changeFendles = useChangeNoteFendles(noteId, currentIds)
  const moveTo = (id: FendleId) => {
    onClose()
    void changeFendles([id])
  }
  return (
    <MoveToFendleSheet
      visible={visible}
      noteIds={[noteId]}
      currentIds={currentIds}
      leaving={currentIds.map((fendleId) => ({ fendleId, onlyHere: true }))}
      onMove={moveTo}
      onClose={onClose}
    />
  )
}
