import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { Hono } from 'hono'
import { html } from 'hono/html'
import { plainPage } from '../plainPage'

const SCRIPT_PATH = '/send/page.js'
/** The page reads the sender's notes, so nothing from other sites may load there. */
const SECURITY_POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "connect-src 'self'",
  "style-src 'unsafe-inline'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ')

/** Serves a web page for sending notes to a library from any browser. */
export function sendPage() {
  const script = readFileSync(join(import.meta.dirname, 'sendFromPage.js'), 'utf8')
  return new Hono()
    .get(SCRIPT_PATH, (c) => c.body(script, 200, { 'content-type': 'text/javascript' }))
    .get('/send', (c) => c.html(page, 200, { 'content-security-policy': SECURITY_POLICY }))
}

const page = plainPage(
  'Send notes to Fendles',
  html`<h1>Send notes to Fendles</h1>
    <p>
      Type the code that Fendles shows you in its settings, under Import. You can review the notes
      there before they are added to your library.
    </p>
    <noscript><p>This page needs JavaScript.</p></noscript>
    <form id="form">
      <label for="code">Code</label>
      <input id="code" maxlength="20" placeholder="XXXX XXXX" autocomplete="off"
        autocapitalize="characters" autocorrect="off" spellcheck="false" />
      <span class="label">Notes</span>
      <label class="choice">Choose files
        <input id="files" type="file" multiple accept=".md,.markdown,.txt,text/markdown,text/plain" />
      </label>
      <label class="choice" id="of-folder">Choose a folder
        <input id="folder" type="file" webkitdirectory />
      </label>
      <p id="chosen" role="status">Markdown and text files. Unpack a zip file first. Pictures, other files and links between notes aren’t sent.</p>
      <button class="go">Send</button>
    </form>
    <p id="outcome" role="status"></p>
    <script type="module" src="${SCRIPT_PATH}"></script>`,
)
