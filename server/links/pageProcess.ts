import { answerServer } from '../apart/answerServer'
import { readFetched } from './readFetched'

// A table of 5 MB, which somebody may well save, takes 8 seconds and most of this.
answerServer(readFetched, { maxBytes: 1024 ** 3, maxSeconds: 20 })
