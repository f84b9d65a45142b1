import * as Y from 'yjs'
import { idFrom } from '../../../ids/recordId'
import { anchorize } from '../../blockAnchor'
import { type ChecklistRecord, checklistRecordOf } from '../checklistRecord'
import { lineCharsOf, parseCharKey } from '../lineChars'
import type { LineWords } from '../textLines'
import { type HandOver, handOverChecklists } from './handOverChecklists'
import type { HandOverRow } from './handOverRow'

const PLAIN = {
  parentId: null,
  state: 'open',
  anchor: null,
  lineChar: null,
  gone: false,
  deletedWithLine: false,
  deletedWithoutLine: false,
  liveChildren: 0,
  values: {},
} as const

export function testRow(id: string, values: Partial<HandOverRow> = {}): HandOverRow {
  return { ...PLAIN, id: idFrom(id), name: id, ...values }
}

/** A note with checklist tasks. The ids for "# Trip" and "[ ] tent" are "Trip" and "tent". */
export class TestNote {
  readonly body: Y.Text
  rows: HandOverRow[] = []
  private stored: ChecklistRecord = { title: '', lists: [], lines: [] }

  constructor(text: string) {
    const doc = new Y.Doc()
    doc.clientID = 1
    this.body = doc.getText('body')
    this.body.insert(0, text)
    this.save()
  }

  get text(): string {
    return this.body.toString()
  }

  replace(old: string, typed: string) {
    const at = this.text.indexOf(old)
    if (at === -1) throw new Error(`No "${old}" in the text`)
    this.body.delete(at, old.length)
    this.body.insert(at, typed)
  }

  change(id: string, values: Partial<HandOverRow>) {
    Object.assign(this.row(id), values)
  }

  row(id: string | null): HandOverRow {
    const row = this.rows.find((each) => each.id === id)
    if (!row) throw new Error(`No row ${id}`)
    return row
  }

  handOver(): HandOver {
    const chars = lineCharsOf(this.body)
    const isKnown = (key: string) => {
      const id = parseCharKey(key)
      return id !== null && chars.holds(id)
    }
    const { text: content, stored, rows } = this
    return handOverChecklists({ content, title: null, chars, isKnown, stored, rows, scope: 'note' })
  }

  /** Applies the result of `handOver` to `rows`. */
  save(): HandOver {
    const handedOver = structuredClone(this.handOver())
    for (const removal of handedOver.removals) this.remove(removal)
    for (const { id, lineChar } of handedOver.keyChanges) this.change(id, { lineChar })
    for (const { list, task, lines } of handedOver.lists) {
      const shown = lines.filter(({ leftToPerson }) => !leftToPerson)
      if (task?.kind !== 'kept' && shown.length === 0) continue
      const listTask = this.row(task?.kind === 'kept' ? task.row.id : this.make(list.name))
      this.link(listTask, list.heading, list.listKey)
      for (const { entry, match, staysUnderItsTask } of shown) {
        const row = this.row(match?.row.id ?? this.make(entry.line.words))
        this.link(row, entry.line, entry.key)
        if (!staysUnderItsTask) row.parentId = listTask.id
      }
    }
    for (const row of this.rows) {
      row.liveChildren = this.rows.filter(
        ({ parentId, gone }) => parentId === row.id && !gone,
      ).length
    }
    this.stored = checklistRecordOf(this.body)
    return handedOver
  }

  private make(name: string): string {
    const namesakes = this.rows.filter((row) => row.id.split(' #')[0] === name).length
    const id = namesakes === 0 ? name : `${name} #${namesakes + 1}`
    this.rows.push(testRow(idFrom(id), { name, values: {} }))
    return id
  }

  private link(row: HandOverRow, words: LineWords | null, lineChar: string | null) {
    const wasNamedAfterLine = row.anchor?.anchorText === row.name
    row.anchor = words && anchorize(this.text, words.wordsStart, words.wordsEnd)
    if (words && wasNamedAfterLine) row.name = words.words
    row.lineChar = lineChar
    row.gone = false
  }

  private remove(removal: HandOver['removals'][number]) {
    this.change(removal.id, { gone: true, deletedWithLine: removal.why === 'line_gone' })
    if (removal.why !== 'second_row') return
    const { name, ...values } = removal.handOver ?? {}
    const kept = this.row(removal.into)
    Object.assign(kept, { values: { ...kept.values, ...values } }, name && { name })
    for (const row of this.rows) if (row.parentId === removal.id) row.parentId = removal.into
  }
}
