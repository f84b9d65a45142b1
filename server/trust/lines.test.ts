import { readOnce } from '@fendles/client/reads/makeRead'
import { openTasksRead } from '@fendles/client/reads/tasks/taskReads'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { editNoteDocument } from '@fendles/client/writes/note-document/editNoteDocument'
import { reorderTasks } from '@fendles/client/writes/tasks/reorderTasks'
import { makeOwnTask, undoMakeOwnTask } from '@fendles/client/writes/tasks/subtasks'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { renameTask } from '@fendles/client/writes/tasks/taskFields'
import type { NoteId } from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { applyTextEdits, type TextEdit } from '@fendles/core/text-merge/textEdits'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { type Change, dayOfTask, openTwoDevices, tasksOf, textOf } from '../notes/testListsApart'
import type { TestDevice } from '../testDevice'

/** Tests the same few lists each time. Use `FENDLES_LINES=3000` to look for rare faults. */
const { FENDLES_LINES: count = 30, FENDLES_LINES_SEED: seed = 1 } = process.env
/**
 * There are at least two batches, because the phone syncs first in one and the tablet in the next. With more than two,
 * devices also download each other's text before they send their own.
 */
const BATCH_SIZE = Math.min(50, Math.ceil(Number(count) / 2))

/**
 * Each word begins with the letter of its line and has a unique number. New numbers start at 90,
 * not at 10: if "a1" became "a10 a1", nobody could tell whether "a10 " or "0 a1" was added.
 */
const TEXT = 'Shop\n- [ ] a1 a2\n- [ ] b3 b4\n- [ ] c5 c6\n\nz7 z8'

const anyStep = fc.record({
  does: fc.constantFrom(
    ...(['addWord', 'addWord', 'addWord', 'addLine', 'deleteLine', 'tick', 'tick'] as const),
    ...(['makeOwn', 'makeOwnAndUndo', 'moveToTop'] as const),
  ),
  line: fc.nat(9),
  place: fc.constantFrom('start', 'middle', 'end'),
  /**
   * "typed": in the editor. "text": the app gets the whole new text and finds the change. "page": words and ticks are
   * changed on the page of the line's task.
   */
  how: fc.constantFrom('typed', 'text', 'page'),
} as const)
type Step = typeof anyStep extends fc.Arbitrary<infer Value> ? Value : never
const someSteps = fc.array(anyStep, { minLength: 1, maxLength: 3 })
const anyPlan = fc.record({ onPhone: someSteps, onTablet: someSteps })

test('keeps the words and the task of each line when two offline devices change the same checklist', {
  timeout: 240_000 + Number(count) * 2000,
}, async () => {
  const devices = await openTwoDevices()
  const plans = await fc.sample(anyPlan, { numRuns: Number(count), seed: Number(seed) })
  const wrong: string[] = []
  for (let from = 0; from < plans.length; from += BATCH_SIZE) {
    const batch = plans.slice(from, from + BATCH_SIZE).map((plan) => ({ plan, done: [] as Done[] }))
    const lists = batch.map(({ plan, done }) => ({
      text: TEXT,
      onPhone: takeSteps(plan.onPhone, { firstNumber: 90, done }),
      onTablet: takeSteps(plan.onTablet, { firstNumber: 95, done }),
    }))
    const batchNumber = from / BATCH_SIZE
    const order = { isPhoneFirst: batchNumber % 2 === 0, downloadsFirst: batchNumber % 4 > 1 }
    const results = await devices.changeApart(lists, order)
    for (const [index, result] of results.entries()) {
      const found = whatWentWrong(result, batch[index]?.done ?? [])
      if (found.length === 0) continue
      wrong.push([...found, result.text, JSON.stringify([batch[index]?.plan, order])].join('\n'))
    }
  }
  await devices.close()
  expect(wrong).toEqual([])
})

type Done = {
  edit: TextEdit
  added: string[]
  deleted: string[]
  /** The letter of the line whose end was changed, if any. */
  end: string | null
}

const wordsOf = (text: string): string[] => text.match(/[a-z]\d+/g) ?? []
const letterOf = (text = '') => wordsOf(text)[0]?.charAt(0) ?? 'y'

function whatWentWrong({ text, tasks }: { text: string; tasks: string[] }, done: Done[]): string[] {
  const lines = text.split('\n')
  const wordsNow = wordsOf(text)
  const deleted = done.flatMap((step) => step.deleted)
  const allWritten = [...wordsOf(TEXT), ...done.flatMap(({ added }) => added)]
  const ofLines = lines.flatMap((line) => {
    const [, mark, words] = /^- \[([ x])\] (.+)$/.exec(line) ?? []
    const name = words?.trim()
    const index = 'abc'.indexOf(letterOf(name))
    const due = index === -1 ? '' : `, due ${dayOfTask(index)}`
    return name ? [name + due + (mark === 'x' ? ', done' : '')] : []
  })
  const expectedTasks = ofLines.length > 0 ? ['Shop', ...ofLines.toSorted()] : []
  return [
    ...lines
      .filter((line) => new Set(wordsOf(line).map(letterOf)).size > 1)
      .map((line) => `words of two lines: ${line}`),
    ...allWritten
      .filter((word) => !wordsNow.includes(word) && !deleted.includes(word))
      .map((word) => `lost: ${word}`),
    ...wordsNow
      .filter((word, index) => wordsNow.indexOf(word) !== index)
      .map((word) => `doubled: ${word}`),
    ...(tasks.join().replace('Shop, done', 'Shop') === expectedTasks.join()
      ? []
      : [`tasks: ${tasks.join(' | ')}`]),
  ]
}

function takeSteps(
  steps: readonly Step[],
  { firstNumber, done }: { firstNumber: number; done: Done[] },
): Change {
  return async (device, noteId) => {
    const changedEnds = new Set<string>()
    for (const [index, step] of steps.entries()) {
      const text = await textOf(device, noteId)
      const change = changeOf(text, step, firstNumber + index)
      const { edit, end } = change
      // Skips a second change at the end of the same line, because words from the other device can get between the two.
      // See `../notes/README.md`.
      if (end !== null && changedEnds.has(end)) continue
      if (end !== null) changedEnds.add(end)
      done.push(change)
      if (await changeTask(device, noteId, { step, text, edit })) continue
      await device.write(async (ctx) => {
        if (step.how !== 'typed') {
          await changeNoteText(ctx, { noteId, content: applyTextEdits(text, [edit]) })
          return
        }
        await editNoteDocument(ctx, noteId, (document) => {
          editText(document.getText('body'), [edit])
        })
      })
    }
  }
}

/** False if this isn't done on the page of the line's task or in the task list, or the line has no task. */
async function changeTask(
  device: TestDevice,
  noteId: NoteId,
  { step: { does, how }, text, edit }: { step: Step; text: string; edit: TextEdit },
): Promise<boolean> {
  const { db, write } = device
  const lineIn = (all: string) => {
    const start = all.lastIndexOf('\n', edit.from - 1) + 1
    return all.slice(start).split('\n')[0]?.slice('- [ ] '.length) ?? ''
  }
  const tasks = await tasksOf(device, noteId)
  const { taskId, listId } = tasks.find(({ name }) => name === lineIn(text).trim()) ?? {}
  if (!taskId) return false
  if (does === 'makeOwn' || does === 'makeOwnAndUndo') {
    const made = listId && (await write(makeOwnTask, taskId))
    if (made && does === 'makeOwnAndUndo') await write(undoMakeOwnTask, made)
  } else if (does === 'moveToTop') {
    const shown = (await readOnce(db, openTasksRead()))
      .filter((task) => task.noteId === noteId && task.parentTaskId === listId)
      .map(({ listSortKey = null, ...task }) => ({ ...task, listSortKey }))
    const isShown = shown.some(({ id }) => id === taskId)
    if (isShown) await write(reorderTasks, { shown, movedId: taskId, toIndex: 0 })
  } else if (how !== 'page') return false
  else if (does === 'tick') await write(completeTask, taskId)
  else if (does === 'addWord') await write(renameTask, taskId, lineIn(applyTextEdits(text, [edit])))
  else return false
  return true
}

function changeOf(text: string, { does, line: nth, place }: Step, number: number): Done {
  const lines = text.split('\n')
  const row = 1 + (nth % (lines.length - 1))
  const line = lines[row] ?? ''
  const start = lines.slice(0, row).join('\n').length + 1
  const end = start + line.length
  const nothing: Done = {
    edit: { from: end, to: end, insert: '' },
    added: [],
    deleted: [],
    end: null,
  }
  if (does === 'makeOwn' || does === 'makeOwnAndUndo' || does === 'moveToTop') return nothing
  if (does === 'tick') {
    if (!line.startsWith('- [')) return nothing
    return { ...nothing, edit: { from: start + 3, to: start + 4, insert: 'x' } }
  }
  if (does === 'deleteLine') {
    if (line === '') return nothing
    const edit = { from: start - 1, to: end, insert: '' }
    return { edit, added: [], deleted: wordsOf(line), end: letterOf(lines[row - 1]) }
  }
  if (does === 'addLine') {
    const word = `${String.fromCharCode('d'.charCodeAt(0) + number - 90)}${number}`
    const edit = { from: end, to: end, insert: `\n- [ ] ${word}` }
    return { edit, added: [word], deleted: [], end: letterOf(line) }
  }
  const word = `${letterOf(line)}${number}`
  const words = wordsOf(line)
  const from = {
    start: start + line.indexOf(words[0] ?? ''),
    middle: start + line.lastIndexOf(words.at(-1) ?? ''),
    end,
  }[place]
  const edit = { from, to: from, insert: from === end ? ` ${word}` : `${word} ` }
  return { edit, added: [word], deleted: [], end: from === end ? letterOf(line) : null }
}
