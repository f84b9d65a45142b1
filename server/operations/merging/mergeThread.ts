import { parentPort } from 'node:worker_threads'
import { mergeSides } from './mergeSides'

parentPort?.on('message', (sides) => parentPort?.postMessage(mergeSides(sides)))
