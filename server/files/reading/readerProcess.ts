import { answerServer } from '../../apart/answerServer'
import { READING_MS } from './fileReading'
import { readFile } from './readFile'

// Reading normally stops before these limits. They only apply if a file blocks the process.
answerServer(readFile, { maxBytes: 1.5 * 1024 ** 3, maxSeconds: 1.5 * (READING_MS / 1000) })
