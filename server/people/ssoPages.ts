import { html } from 'hono/html'

type HtmlText = ReturnType<typeof html>

/** Picks who to be: someone with an account here, or someone new. */
export function whoPage(who: {
  provider: string
  people: { email: string; name: string | null }[]
  redirect: string
  challenge: string
}) {
  const { provider, people, redirect, challenge } = who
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
      <label for="new">${people.length > 0 ? 'Someone new' : 'Your e-mail address'}</label>
      <input id="new" name="emailAddress" type="email" required maxlength="254"
        autocomplete="email" placeholder="name@example.com" />
      <button class="go">Continue</button>
    </form>`)
}

/** What a phone gets to see, which can't prove who holds it. */
export function elsewherePage(provider: string) {
  return page(html`
    <h1>Use your e-mail address</h1>
    <p>Signing in with ${provider} only works on the machine that runs Fendles.</p>
    <p>Go back and choose e-mail. The code you need shows up where the server runs.</p>`)
}

function page(content: HtmlText): HtmlText {
  return html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>Sign in to Fendles</title>
        <style>
          :root { color-scheme: light dark; --ground: #f8f9fa; --card: #fff; --ink: #1c1e26;
            --quiet: #5d6170; --line: #dddee6; --accent: #2f5fd8; --on-accent: #fff }
          @media (prefers-color-scheme: dark) {
            :root { --ground: #0e0f13; --card: #1a1c22; --ink: #f1f2f6; --quiet: #a3a7b5;
              --line: #343742; --accent: #8fabff; --on-accent: #0e0f13 }
          }
          * { box-sizing: border-box }
          body { margin: 0 auto; max-width: 26rem; padding: 12vh 1.5rem 3rem;
            font: 1.0625rem/1.5 system-ui, sans-serif; background: var(--ground); color: var(--ink) }
          h1 { margin: 0 0 .5rem; font-size: 1.75rem; line-height: 1.2 }
          p { margin: 0 0 1rem; color: var(--quiet) }
          form { display: grid; gap: .5rem; margin-top: 2rem }
          label { font-weight: 600 }
          button, input { font: inherit; width: 100%; min-height: 3rem; padding: .6rem 1rem;
            border: 1px solid var(--line); border-radius: .875rem; background: var(--card);
            color: inherit }
          button { cursor: pointer }
          ::placeholder { color: var(--quiet) }
          .person { text-align: start; overflow-wrap: anywhere }
          .person:hover { border-color: var(--accent) }
          small { font-size: .875em; color: var(--quiet) }
          .go { border-color: transparent; background: var(--accent); color: var(--on-accent);
            font-weight: 600 }
          :focus-visible { outline: 3px solid var(--accent); outline-offset: 2px }
        </style>
      </head>
      <body>${content}</body>
    </html>`
}
