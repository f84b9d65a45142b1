import { answerServer } from '../apart/answerServer'
import { recipesInText } from './reading/recipesInText'

answerServer(recipesInText, { maxBytes: 1024 ** 3, maxSeconds: 30 })
