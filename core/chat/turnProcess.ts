import { count } from '../wording/count'
import { isUnderWay } from './answerView'
import type { ChatDisplayMessage } from './displayMessage'
import { visibleWebSources } from './webSources'

const THINKING = 'Thinking…'

const TOOL_STATUS_LABELS = new Map([
  ['search_items', 'Searching your notes…'],
  ['semantic_search', 'Searching your notes…'],
  ['find_similar_items', 'Looking for related notes…'],
  ['find_duplicates', 'Looking for duplicates…'],
  ['get_category_tree', 'Reading your fendles…'],
  ['get_items_in_category', 'Reading your fendles…'],
  ['get_item', 'Reading a note…'],
  ['create_item', 'Filing…'],
  ['move_item', 'Filing…'],
  ['set_item_categories', 'Filing…'],
  ['create_category', 'Organizing…'],
  ['reparent_category', 'Organizing…'],
  ['merge_categories', 'Organizing…'],
  ['write_category_description', 'Writing a description…'],
  ['set_task_day', 'Setting a day…'],
  ['set_due_date', 'Setting a day…'],
])

const PHASE_STATUS_LABELS = new Map([
  ['rewrite_query', 'Working out what to look for…'],
  ['retrieve_context', 'Searching your library…'],
])

function toolStatusLabel(name: string | null | undefined): string {
  return name ? (TOOL_STATUS_LABELS.get(name) ?? 'Working…') : THINKING
}

function activeTurnLabel(answer: ChatDisplayMessage): string {
  const { reconnecting, toolStatus, phase, webSources } = answer
  if (reconnecting) return 'Reconnecting…'
  if (toolStatus) return toolStatusLabel(toolStatus.name)
  const reading = webSources.length > 0 ? 'Reading the web…' : THINKING
  return PHASE_STATUS_LABELS.get(phase?.name ?? '') ?? reading
}

type TurnStep = { key: string; label: string }

function turnSteps(answer: ChatDisplayMessage): TurnStep[] {
  const { citations, actions, changeSets } = answer
  const pages = visibleWebSources(answer.webSources).length
  const steps = [
    citations.length > 0 && { key: 'notes', label: `Read ${citations.length} of your notes` },
    pages > 0 && { key: 'web', label: `Searched the web · ${count(pages, 'source')}` },
    actions.length > 0 && { key: 'actions', label: 'Made changes to your library' },
    changeSets.length > 0 && { key: 'changes', label: 'Proposed changes to review' },
  ]
  return steps.filter((step) => step !== false)
}

export function turnProcessView(answer: ChatDisplayMessage) {
  const steps = turnSteps(answer)
  const isLive = isUnderWay(answer)
  const isWorking = isLive && answer.content === ''
  return {
    isVisible: isLive || steps.length > 0 || answer.thinking !== '',
    activeLabel: isLive ? activeTurnLabel(answer) : null,
    steps,
    summary: steps.map(({ label }) => label.toLowerCase()).join(' · ') || null,
    thinking: plainReasoning(answer.thinking),
    /** Open until the text of the answer begins, because there is nothing else to see. */
    defaultExpanded: isWorking,
  }
}

function plainReasoning(text: string): string {
  return text
    .replace(/^\s{0,3}#{1,6}\s+/gm, '')
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/__([^_]+)__/g, '$1')
    .replace(/\*([^*\n]+)\*/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1')
}
