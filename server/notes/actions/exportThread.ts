import { parentPort } from 'node:worker_threads'
import { exportedNote } from './exportedNote'

parentPort?.on('message', (note) => parentPort?.postMessage(exportedNote(note)))
