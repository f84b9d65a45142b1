/**
 * Throws if a hotel's or company's network responded with its sign-in page instead of passing on the request. It is the
 * same `TypeError` that `fetch` throws without a connection, so callers treat both alike. The server itself sends the
 * app no web pages.
 */
export function refuseSignInPage<Answer extends Pick<Response, 'ok' | 'headers'>>(
  answer: Answer,
): Answer {
  const isPage = answer.headers.get('content-type')?.startsWith('text/html') === true
  if (answer.ok && isPage) throw new TypeError('The network requires a sign-in.')
  return answer
}
