/** Otherwise a benchmark could measure how fast the server refuses a request. */
export function requireOk(answer: Response): Response {
  if (!answer.ok) throw new Error(`${answer.url} responded with ${answer.status}.`)
  return answer
}
