/*
 * Builds the HTML for signing in without a real provider: a page on which people pick or type an
 * email address, and a page that sends them to email sign-in instead. Both go through `page`,
 * which gives them the same title and layout. Values are put in with the `html` helper, which
 * escapes them, so a name with markup shows up as text.
 */
import { html } from 'hono/html'
import { type HtmlText, plainPage } from '../plainPage'

const page = (content: HtmlText) => plainPage('Sign in to Fendles', content)

export function whoPage(who: {
  provider: string
  people: { email: string; name: string | null }[]
  redirect: string
  challenge: string
}) {
  const { provider, people, redirect, challenge } = who
  // Both forms include these fields, so the redirect and challenge come back with the chosen
  // address, whichever form is sent.
  const target = html`<input type="hidden" name="redirect" value="${redirect}" />
    <input type="hidden" name="challenge" value="${challenge}" />`
  return page(html`
    <h1>Who are you?</h1>
    <p>This page stands in for ${provider} while Fendles runs on this machine.</p>
    ${
      people.length > 0 &&
      html`<form method="post">
        ${target}
        ${people.map(
          ({ email, name }) =>
            html`<button class="person" name="emailAddress" value="${email}">
              ${name && html`${name}<br />`}<small>${email}</small>
            </button>`,
        )}
      </form>`
    }
    <form method="post">
      ${target}
      <label for="new">${people.length > 0 ? 'Someone new' : 'Your email address'}</label>
      <input id="new" name="emailAddress" type="email" required maxlength="254"
        autocomplete="email" placeholder="name@example.com" />
      <button class="go">Continue</button>
    </form>`)
}

/** Replaces `whoPage` if the request may come from another machine, because `whoPage` asks for no proof of identity. */
export function elsewherePage(provider: string) {
  return page(html`
    <h1>Use your email address</h1>
    <p>Signing in with ${provider} only works on the machine that runs Fendles.</p>
    <p>Go back and choose email. The code you need shows up where the server runs.</p>`)
}
