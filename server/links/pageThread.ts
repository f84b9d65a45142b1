import { parentPort } from 'node:worker_threads'
import { type FetchedPage, readPage } from './readPage'

parentPort?.on('message', (page: FetchedPage) => parentPort?.postMessage(readPage(page)))
