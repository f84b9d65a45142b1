import { parentPort } from 'node:worker_threads'
import { answerAboutTowns } from './townList'

parentPort?.on('message', (question) => parentPort?.postMessage(answerAboutTowns(question)))
