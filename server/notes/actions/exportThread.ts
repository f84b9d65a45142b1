import { parentPort } from 'node:worker_threads'
import { exportedNote } from './exportedNote'
import { type NoteForExportThread, noteToExport } from './noteToExport'

parentPort?.on('message', (notes: NoteForExportThread[]) =>
  parentPort?.postMessage(notes.map((note) => exportedNote(noteToExport(note)))),
)
