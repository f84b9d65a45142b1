import { dayKeyInZone } from '../dates/zones'
import type { LibrarianAct } from '../wire/librarian'
import { count } from '../wording/count'
import { type ActPayload, countField, listField, textField } from './payloadFields'
import { formatStateDate, recordedDay, recordedDayValue } from './recordedDay'

/** What an act does, in a row: what there is now, and what becomes of it. */
type ActionDiff = {
  label: string
  before: string | null
  after: string | null
  arrow: '→' | '⤳'
}

type Viewer = { now: Date; zone: string }
type Reader = (payload: ActPayload, viewer: Viewer) => Partial<ActionDiff>

const NOTE = ['itemTitle', 'itemContent', 'content', 'title']
const FENDLE = ['categoryPath', 'categoryName', 'name']
const TO_FENDLE = ['toCategoryPath', 'categoryPath', 'toCategoryName', 'categoryName', 'toCategory']

const setDay: Reader = (payload, { now, zone }) => {
  const day = recordedDay(payload, zone)
  return {
    label: 'Day',
    before: textField(payload, 'taskName', ...NOTE),
    after: day && recordedDayValue(day, dayKeyInZone(now, zone)),
  }
}

const READERS: Record<string, Reader> = {
  move_item: (payload) => ({
    label: 'Move',
    before: textField(payload, ...NOTE),
    after: fendlesOf(payload) ?? textField(payload, ...TO_FENDLE),
  }),
  set_item_categories: (payload) => ({
    label: 'Refile',
    before: textField(payload, ...NOTE),
    after: fendlesOf(payload) ?? textField(payload, 'categoryPath', 'categoryName'),
  }),
  reparent_category: (payload) => {
    const from = ['fromParentPath', 'fromParentName', 'oldParentName', 'currentParentName']
    const to = ['parentPath', 'toParentPath', 'toParentName', 'newParentName', 'parentName']
    return {
      label: ['Reparent', textField(payload, ...FENDLE)].filter(Boolean).join(' '),
      before: textField(payload, ...from),
      after: textField(payload, ...to) ?? 'Top level',
    }
  },
  create_category: (payload) => ({ label: 'New fendle', after: newFendlePath(payload) }),
  file_cluster: (payload) => ({
    label: 'New fendle',
    before: clusterWording(payload),
    after: newFendlePath(payload),
  }),
  write_category_description: (payload) => ({
    label: 'Describe',
    before: textField(payload, ...FENDLE),
    after: textField(payload, 'description', 'newDescription'),
  }),
  merge_categories: (payload) => ({
    label: 'Merge',
    before: textField(
      payload,
      'sourcePath',
      'sourceCategoryName',
      'fromCategoryName',
      'sourceName',
    ),
    after: textField(payload, 'targetPath', 'targetCategoryName', 'toCategoryName', 'targetName'),
    arrow: '⤳',
  }),
  merge_items: (payload) => ({
    label: 'Merge notes',
    before: textField(payload, 'candidateContent', 'candidateTitle'),
    after: textField(payload, 'primaryContent', 'primaryTitle'),
    arrow: '⤳',
  }),
  archive_item: (payload) => ({
    label: 'Archive',
    before: textField(payload, 'content', 'itemContent', 'itemTitle', 'title'),
  }),
  create_item: (payload) => ({
    label: 'Create',
    after: textField(payload, 'content', 'itemContent', 'title'),
  }),
  set_task_day: setDay,
  set_due_date: setDay,
  set_task_dates: setDay,
  set_entity_state: (payload, viewer) => ({
    label: 'Mark',
    before: textField(payload, 'entityName'),
    after: stateWording(payload, viewer),
  }),
}

export function deriveActionDiff(
  { opType, payload }: Pick<LibrarianAct, 'opType' | 'payload'>,
  viewer: Viewer,
): ActionDiff {
  const nothing: ActionDiff = { label: 'Change', before: null, after: null, arrow: '→' }
  return { ...nothing, ...READERS[opType]?.(payload, viewer) }
}

function fendlesOf(payload: ActPayload): string | null {
  const lists = ['categoryPaths', 'categoryNames', 'toCategoryNames']
  return listField(payload, ...lists).join(', ') || null
}

function newFendlePath(payload: ActPayload): string | null {
  const name = textField(payload, 'name', 'categoryName')
  const parent = textField(payload, 'parentPath', 'parentName')
  return name && parent ? `${parent} › ${name}` : name
}

function clusterWording(payload: ActPayload): string | null {
  const notes = countField(payload, 'itemCount', 'filed')
  if (notes === null) return null
  const leaving = textField(payload, 'leaving')
  return leaving ? `${count(notes, 'note')} (leaving ${leaving})` : count(notes, 'note')
}

function stateWording(payload: ActPayload, viewer: Viewer): string | null {
  if (payload?.state === null) return 'state cleared, date cleared'
  const state = textField(payload, 'state')
  if (!state || payload?.recordsDate !== true) return state
  const { stateAt } = payload
  const date = typeof stateAt === 'string' ? formatStateDate(stateAt, viewer) : 'today'
  return date ? `${state} · ${date}` : state
}
