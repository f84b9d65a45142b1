import { parsedJson } from '@fendles/core/values/parsedJson'
import type { CodeRequest } from './codeRequest'

const KEY = 'fendles-code-request'

/** Phones may reload the page while the person asks somebody for the code in another app. */
export const codeRequest = {
  read: () => parsedJson(sessionStorage.getItem(KEY)) as CodeRequest | null,
  hold: (request: CodeRequest) => sessionStorage.setItem(KEY, JSON.stringify(request)),
  forget: () => sessionStorage.removeItem(KEY),
}
