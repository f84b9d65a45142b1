import { showMessage } from '@fendles/app/base/frame/appMessage'
import { askDecision } from '@fendles/app/base/frame/askDecision'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { accessLine } from '@fendles/app/parts/fendles/accessLine'
import { fendleErrorWording } from '@fendles/app/parts/fendles/fendleErrors'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { usePeopleOfFendles } from '@fendles/app/parts/sharing/useFendleSharing'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { isConnected } from '@fendles/client/library/statusStore'
import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import type { SharedNoteRow } from '@fendles/client/reads/sharing/sharedNotes'
import { removeNotesFromFendle } from '@fendles/client/writes/notes/fileNotes'
import { undoFendleChanges } from '@fendles/client/writes/notes/undoFendleMove'
import {
  moveSharedNote,
  removeMemberNote,
  restoreMemberNote,
} from '@fendles/client/writes/sharing/membersNotes'
import { type FendleTree, fendlePathLabel } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import {
  memberTakeOffLine,
  puttingBackLine,
  RESTORE_REFUSALS,
  removeMemberNoteQuestion,
} from '@fendles/core/sharing/removeNoteWording'
import { firstNameOf } from '@fendles/core/sharing/sharingWording'
import { ACTION } from '@fendles/core/wording/action'
import { FendlesIcon, MinusIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { moveTargets } from './moveTargets'

export function useMemberNoteActions(): (note: SharedNoteRow) => HoldMenuAction[] {
  const client = useClient()
  const { data: tree } = useEveryFendle()
  const people = usePeopleOfFendles()
  const me = client.userId
  return (note) => {
    const fendle = tree.byId.get(note.fendleId ?? '')
    if (!fendle || me === null) return []
    const removeAction = (label: string, onPress: () => void): HoldMenuAction => ({
      label,
      glyph: MinusIcon,
      onPress,
    })
    if (note.ownerId === me) {
      return [
        removeAction(`Remove from ${fendle.name}`, () => void removeOwnNote(client, note, fendle)),
      ]
    }
    const current: FendleId[] = JSON.parse(note.fendleIds)
    const targets =
      fendle.role === 'reader'
        ? []
        : moveTargets({ tree, people, from: fendle.id, current, writer: note.ownerId, me })
    return [
      ...(targets.length > 0
        ? [
            {
              label: 'Move to…',
              glyph: FendlesIcon,
              onPress: () =>
                chooseTarget(tree, targets, (to) => void move(client, note, { fendle, to })),
            },
          ]
        : []),
      // Null means that the fendle is the person's own. Only its owner can take off other people's notes.
      ...(fendle.ownerId === null
        ? [removeAction(`Take off ${fendle.name}`, () => askToTakeOff(client, note, fendle))]
        : []),
    ]
  }
}

function chooseTarget(
  tree: FendleTree<AnyFendle>,
  targets: readonly AnyFendle[],
  onChoose: (to: AnyFendle) => void,
): void {
  const actions = targets.map((to) => ({
    label: fendlePathLabel(tree, to.id) ?? to.name,
    run: () => onChoose(to),
  }))
  showActionMenu(actions, { title: 'Move to' })
}

function removeOwnNote(client: LibraryClient, { id }: SharedNoteRow, fendle: AnyFendle) {
  const from = { fendleId: fendle.id, onlyHere: true }
  return succeedsOrShowsError(
    client.write(removeNotesFromFendle, { noteIds: [id], from }).then(async (changes) => {
      const undo = async () => void (await client.write(undoFendleChanges, changes))
      const text = (await accessLine(client, changes)) ?? `Removed from ${fendle.name}`
      const action = { label: ACTION.undo, onPress: () => succeedsOrShowsError(undo(), NOT_UNDONE) }
      // Without write access, the person couldn't put the note back, so "Undo" isn't offered.
      const canUndo = fendle.role !== 'reader'
      showMessage({ kind: 'receipt', text, action: canUndo ? action : undefined })
    }),
    fendleErrorWording,
  )
}

type Move = { fendle: AnyFendle; to: AnyFendle }

async function move(client: LibraryClient, { id: noteId }: SharedNoteRow, { fendle, to }: Move) {
  const [fromId, toId] = [fendle.id, to.id]
  const moveBetween = (fendles: { from: FendleId; to: FendleId }) =>
    client.write(moveSharedNote, { noteId, ...fendles })
  const access = await accessLine(client, [{ noteId, before: [fromId], after: [toId] }])
  await changeWithMessage({
    change: () => moveBetween({ from: fromId, to: toId }),
    undo: () => moveBetween({ from: toId, to: fromId }),
    did: access ?? `Moved to ${to.name}`,
    failed: fendleErrorWording,
  })
}

function askToTakeOff(client: LibraryClient, note: SharedNoteRow, fendle: AnyFendle): void {
  const question = removeMemberNoteQuestion(firstNameOf(note.ownerName), fendle.name)
  askDecision(question, () => void takeOff(client, note, fendle))
}

async function takeOff(
  client: LibraryClient,
  { id: noteId, ownerId: writerId, ownerName }: SharedNoteRow,
  { id: fendleId, name }: AnyFendle,
): Promise<void> {
  const who = firstNameOf(ownerName)
  const takenAt = clockNow()
  const removing = client.write(removeMemberNote, { noteId, fendleId })
  if (!(await succeedsOrShowsError(removing, fendleErrorWording))) return

  async function putBack(): Promise<void> {
    const back = { noteId, fendleId, writerId, takenAt }
    const refusal = await client.write(restoreMemberNote, back)
    showMessage(
      refusal
        ? { kind: 'failure', text: RESTORE_REFUSALS[refusal](who, name) }
        : { kind: 'receipt', text: puttingBackLine(who, name) },
    )
  }
  showMessage({
    kind: 'receipt',
    text: memberTakeOffLine(who, name, { isOffline: !isConnected(client.status.getSnapshot()) }),
    action: { label: ACTION.undo, onPress: () => succeedsOrShowsError(putBack(), NOT_UNDONE) },
  })
}

const NOT_UNDONE = 'Couldn’t undo that.'
