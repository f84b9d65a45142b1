import { parentPort } from 'node:worker_threads'
import { exportedNote } from './exportedNote'
import { type LeavingNote, noteToExport } from './leavingNote'

parentPort?.on('message', (notes: LeavingNote[]) =>
  parentPort?.postMessage(notes.map((note) => exportedNote(noteToExport(note)))),
)
