import { askDecision } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import { changeFendle } from '@fendles/app/parts/fendles/editor/changeFendle'
import { failWith } from '@fendles/app/parts/fendles/fendleErrors'
import {
  deleteSmartFendle,
  type SmartFendleChange,
  type SmartFendleEdit,
  saveSmartFendle,
  undoSmartFendleChange,
} from '@fendles/client/writes/fendles/smartFendles'
import type { Decision } from '@fendles/core/wording/decision'
import type { SmartFendle } from './smartFendleReads'

export function useSmartFendleActions() {
  const client = useClient()
  const save = (edit: SmartFendleEdit) =>
    client.write(saveSmartFendle, edit).catch(failWith(SAVE_FAILED))
  const putBack = (change: SmartFendleChange) =>
    client.write(undoSmartFendleChange, change).catch(failWith(SAVE_FAILED))
  const remove = (id: string) => client.write(deleteSmartFendle, id).catch(failWith(DELETE_FAILED))

  function removeWithUndo({ id, name, filters }: SmartFendle, onDeleted: () => void) {
    const change = async () => {
      await remove(id)
      onDeleted()
    }
    // If this version of the app can't read the filters, it can't restore them either.
    const undo = filters && (() => putBack({ id, before: { name, filters }, after: null }))
    return changeFendle({ change, undo, did: `Deleted ${name}` })
  }

  return {
    async create(edit: Omit<SmartFendleEdit, 'id'>, onSaved: (id: string) => void) {
      const change = async () => {
        const id = await save(edit)
        onSaved(id)
        return id
      }
      await changeFendle({ change, undo: remove, did: `Created ${edit.name.trim()}` })
    },

    async edit({ id, ...before }: SmartFendle, edit: SmartFendleEdit, onSaved: () => void) {
      const { filters } = before
      if (!filters) return
      const change = async () => {
        await save({ ...edit, id })
        onSaved()
      }
      const undo = () => putBack({ id, before: { name: before.name, filters }, after: edit })
      await changeFendle({ change, undo, did: `Changed ${edit.name.trim()}` })
    },

    askToDelete(fendle: SmartFendle, onDeleted: () => void): void {
      askDecision(
        deleteSmartFendleQuestion(fendle.name),
        () => void removeWithUndo(fendle, onDeleted),
      )
    },
  }
}

const SAVE_FAILED = 'Couldn’t save these filters. Your changes are still here.'
const DELETE_FAILED = 'Couldn’t delete this smart fendle. Try again.'

function deleteSmartFendleQuestion(name: string): Decision {
  return {
    title: `Delete ${name}?`,
    body: 'Only the saved filters are deleted. All notes stay in your library.',
    buttons: [
      { label: 'Cancel', style: 'cancel' },
      { label: 'Delete smart fendle', style: 'destructive' },
    ],
  }
}
