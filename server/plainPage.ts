import { html } from 'hono/html'

export type HtmlText = ReturnType<typeof html>

/** A simple page that works without the app, in light and dark mode. */
export function plainPage(title: string, content: HtmlText): HtmlText {
  return html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title}</title>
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
          label, .label { font-weight: 600 }
          button, input { font: inherit; width: 100%; min-height: 3rem; padding: .6rem 1rem;
            border: 1px solid var(--line); border-radius: .875rem; background: var(--card);
            color: inherit }
          button, .choice { cursor: pointer }
          :disabled, .choice:has(:disabled) { opacity: .6; cursor: default }
          .choice { position: relative; padding: .6rem 1rem; border: 1px solid var(--line);
            border-radius: .875rem; background: var(--card); text-align: center }
          .choice:hover { border-color: var(--accent) }
          .choice:focus-within { outline: 3px solid var(--accent); outline-offset: 2px }
          .choice input { position: absolute; inset: 0; opacity: 0; min-height: 0; pointer-events: none }
          .choice[hidden] { display: none }
          [role=status] { overflow-wrap: anywhere }
          form + [role=status] { margin-top: 1rem }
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
