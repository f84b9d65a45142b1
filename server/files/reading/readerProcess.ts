import { answerServer } from '../../apart/answerServer'
import { READING_MS } from './fileReading'
import { readFile } from './readFile'

// It stops by itself before, unless a file holds it up.
answerServer(readFile, { maxBytes: 1.5 * 1024 ** 3, maxSeconds: 1.5 * (READING_MS / 1000) })
