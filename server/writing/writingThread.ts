import { parentPort } from 'node:worker_threads'
import type { TextRange } from '@fendles/core/text-merge/line-up/lineUpShape'
import type { AiPatchOp } from '@fendles/core/wire/aiTransform'
import { linesAsList, linesAsTasks } from './linesOfText'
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
