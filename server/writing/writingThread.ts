import { parentPort } from 'node:worker_threads'
import type { Block, ListItem } from '@fendles/core/note-text/document'
import { type PreviewLine, shownLines } from '@fendles/core/note-text/previewLines'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { isBlankBlock, isNonEmptyParagraph } from '@fendles/core/note-text/separators'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import type { TextRange } from '@fendles/core/text-merge/line-up/lineUpShape'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'
import { patchOps } from './patchOps'

/** Runs in a worker thread, because long texts would block the server. */
export type TextWork =
  | { kind: 'list'; passage: string }
  | { kind: 'tasks'; passage: string }
  | { kind: 'patch'; content: string; chosen: TextRange; wanted: string }

parentPort?.on('message', (work: TextWork) => parentPort?.postMessage(resultOf(work)))

function resultOf(work: TextWork): string | string[] | AiPatchOp[] {
  switch (work.kind) {
    case 'list':
      return linesAsList(work.passage)
    case 'tasks':
      return linesAsTasks(work.passage)
    case 'patch':
      return patchOps(work.content, work.chosen, work.wanted)
  }
}

// The parts of the writing tools that work without a model.

/** Turns each paragraph into a list item. Lists, headings and other blocks stay as they are. */
function linesAsList(text: string): string {
  const blocks: Block[] = []
  for (const block of parseMarkdown(text).blocks) {
    const items = itemsOf(block)
    if (!items) {
      blocks.push(block)
      continue
    }
    const before = blocks.findLastIndex((other) => !isBlankBlock(other))
    const list = blocks[before]
    if (list?.type === 'list' && !list.ordered) {
      list.items.push(...items)
      // Removes the empty lines between paragraphs that are now part of one list.
      blocks.length = before + 1
    } else blocks.push({ type: 'list', ordered: false, start: 1, items })
  }
  return serializeMarkdown({ blocks })
}

function itemsOf(block: Block): ListItem[] | null {
  if (isNonEmptyParagraph(block)) return [{ checked: null, children: block.children, sublists: [] }]
  return block.type === 'list' && !block.ordered ? [...block.items] : null
}

/** The lines that can become tasks: everything except headings, code, tables and lines that already have a task. */
function linesAsTasks(text: string): string[] {
  const { blocks } = parseMarkdown(text)
  const textBlocks = blocks.filter(({ type }) => type !== 'code' && type !== 'table')
  const lines = shownLines(serializeMarkdown({ blocks: textBlocks }))
  const namesOf = (...kinds: PreviewLine['kind'][]) =>
    lines.filter(({ kind }) => kinds.includes(kind)).map((line) => line.text.trim())
  const tasks = new Set(namesOf('task'))
  return namesOf('words', 'item').filter((name) => !tasks.has(name))
}
