import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { requestPermissionForDueDate } from '@fendles/app/parts/tasks/day/reminderPermission'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { noteTitlesRead } from '@fendles/client/reads/notes/noteTitles'
import { noteTaskDatesRead } from '@fendles/client/reads/tasks/taskReads'
import { undoDayChoice, writeDayChoice } from '@fendles/client/writes/checklists/dayChoice'
import { dayValueWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { dayOfPhrase, planDayChoice } from '@fendles/core/tasks/planDayChoice'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { datesInNote } from './datesInNote'

type TappedDate = {
  noteId: NoteId
  /** An offset in the note's text, anywhere inside the date. */
  at: number
  zone: string
  onIgnore(words: string): void
}

/** Asks what to do with a date in a note. It can become the day of the task that contains it, or of a new task. */
export async function askForDate(client: LibraryClient, tapped: TappedDate): Promise<void> {
  try {
    const date = await readDate(client, tapped)
    if (date) ask(client, tapped, date)
  } catch (error) {
    appLog.error('note_date.read', { cause: String(error) })
    showMessage({ kind: 'failure', text: NOT_SET })
  }
}

async function readDate({ db }: LibraryClient, { noteId, at, zone }: TappedDate) {
  const [[note], [named], tasks] = await Promise.all([
    readOnce(db, noteTextRead(noteId)),
    readOnce(db, noteTitlesRead([noteId])),
    readOnce(db, noteTaskDatesRead(noteId)),
  ])
  if (!note || !named) return null
  const { content } = note
  const dates = datesInNote(note, zone)
  const phrase = dates.find(({ start, end }) => start <= at && at < end)
  if (!phrase) return null
  const { dueOn, dueTime } = localDayOf(dayOfPhrase(phrase, zone), zone)
  const day = dueOn === null ? null : { key: dueOn, time: dueTime }
  return {
    words: phrase.text,
    dayWording: dayValueWording(day, dayKeyInZone(clockNow(), zone)),
    plan: planDayChoice({ phrase, content, noteTitle: displayTitleOf(named), tasks, zone }),
    noteContent: content,
  }
}

type FoundDate = NonNullable<Awaited<ReturnType<typeof readDate>>>

function ask(client: LibraryClient, tapped: TappedDate, date: FoundDate): void {
  const { words, dayWording, plan } = date
  const isAlreadySet = plan.kind === 'unchanged'
  const options = [isAlreadySet ? `${dayWording} ✓` : dayWording, 'Ignore', 'Cancel']
  showChoiceMenu({ title: `“${words}”`, options, cancelButtonIndex: 2 }, (choice) => {
    if (choice === 0 && !isAlreadySet) void giveDay(client, tapped, date)
    if (choice === 1) tapped.onIgnore(words)
  })
}

async function giveDay(
  client: LibraryClient,
  { noteId, zone }: TappedDate,
  { noteContent, plan, dayWording }: FoundDate,
): Promise<void> {
  const did = plan.kind === 'make' ? 'Added as a task' : 'Day set'
  const givenDay = await changeWithMessage({
    async change() {
      const day = await client.write(writeDayChoice, { noteId, noteContent, plan, zone })
      if (day) return day
      throw new Error('No text around the date can become a task.')
    },
    undo: (day) => client.write(undoDayChoice, day, zone),
    did: receipt({ did, detail: dayWording }),
    failed: NOT_SET,
  })
  if (givenDay) void requestPermissionForDueDate()
}

const NOT_SET = failure({ verb: 'set', object: 'that day' })
