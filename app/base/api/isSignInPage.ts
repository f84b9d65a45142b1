/**
 * Whether a hotel's or company's network responded with its sign-in page instead of passing on the request. The server
 * itself sends the app no web pages.
 */
export function isSignInPage({ ok, headers }: Pick<Response, 'ok' | 'headers'>): boolean {
  return ok && headers.get('content-type')?.startsWith('text/html') === true
}
