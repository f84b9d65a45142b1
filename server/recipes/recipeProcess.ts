import { answerServer } from '../apart/answerServer'
import { recipesInText } from './reading/recipesInText'

answerServer(recipesInText, { mostBytes: 1024 ** 3, mostSeconds: 30 })
