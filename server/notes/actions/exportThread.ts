import { parentPort } from 'node:worker_threads'
import { exportedNote, type NoteToExport } from './exportedNote'

parentPort?.on('message', (notes: NoteToExport[]) =>
  parentPort?.postMessage(notes.map(exportedNote)),
)
