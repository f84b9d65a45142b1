// The script of the page "/send". It sends the chosen notes to the server, together with a code that the recipient gets
// in the app. The header that our exports write at the top of each note is sent too, because the server can read it.

const NOTE_FILE = /\.(md|markdown|txt)$/i
// An unpacked export of Fendles has its notes in the folder "Notes". The files next to that folder are lists of tasks,
// recipes and so on.
const EXPORTED_NOTES = /^([^/]+\/)Notes\/.*\.md$/
const EXPORTED_START = /^---\r?\ncreated: \S+\r?\nchanged: /
// How many notes are searched for the header of an export.
const MAX_HEADERS_READ = 100
// On Windows, some programs shorten the names of notes and folders to ten characters, and add an id: "Reading Li 68b77".
const SHORT_ID = / ([\da-f]{5})(?:\.md)?$/
// An outliner keeps old versions of all pages in these folders.
const OLD_VERSION = /(?:^|\/)logseq\/(?:bak|version-files)\//
// The server refuses larger uploads.
const MAX_BYTES = 64 * 1024 * 1024
// The server refuses longer notes.
const MAX_NOTE_BYTES = 4_000_000
const TOO_MANY = 'That’s too many notes at once. Choose fewer.'
const UPLOAD = '/v1/imports/upload'
// Sorts "Trip 2" before "Trip 10".
const inNameOrder = new Intl.Collator(undefined, { numeric: true })

const [form, code, chosen, outcome] = ['form', 'code', 'chosen', 'outcome'].map(byId)
const inputs = ['files', 'folder'].map(byId)

/** @type {File[]} */
let notes = []
/** The name of the chosen folder and a slash if it is an unpacked export of Fendles, otherwise null. */
let exportFolder = null

// The link in the app contains the code. It is after the "#", so it doesn't appear in any server's log.
code.value = location.hash.slice(1)

// Some browsers on phones can't open folders.
byId('of-folder').hidden = !('webkitdirectory' in HTMLInputElement.prototype)

for (const input of inputs) {
  input.addEventListener('change', async () => {
    const files = [...input.files].filter(
      (file) => !isHidden(file) && !OLD_VERSION.test(pathOf(file)),
    )
    // Clears the field, so that choosing the same files again triggers this event.
    input.value = ''
    notes = []
    const exported = await findExportedNote(files)
    exportFolder = EXPORTED_NOTES.exec(exported?.webkitRelativePath ?? '')?.[1] ?? null
    const paths = new Set(files.map(pathOf))
    const texts = files.filter(
      (file) => isNote(file) && !(exported && isTextOfOtherFile(file, paths)),
    )
    // Fendles are made in the order in which their folders arrive.
    notes = texts
      .filter(({ size }) => size <= MAX_NOTE_BYTES)
      .sort((a, b) => inNameOrder.compare(pathOf(a), pathOf(b)))
    chosen.textContent = chosenWording({
      count: notes.length,
      tooLong: texts.filter((file) => !notes.includes(file)),
      others: files.length - texts.length,
    })
    outcome.textContent = ''
  })
}

form.addEventListener('submit', async (event) => {
  event.preventDefault()
  if (code.value.trim() === '') return say('Type the code first.', code)
  if (notes.length === 0) return say('Choose some notes first.', inputs[0])
  setBusy(true)
  say(`Sending ${count(notes.length, 'note')}…`)
  say(await send())
  setBusy(false)
})

/** Sends the notes. Returns the message to show: that they were sent, or what went wrong. */
async function send() {
  try {
    // Sends only the code first. If it is wrong, the person learns that before uploading notes for minutes.
    await post(JSON.stringify({ code: code.value }))
    const folders = countNotesInFolders()
    const options = {
      outerFolders: countOuterFolders(folders),
      areShortened: haveShortenedNames(),
    }
    const parts = []
    for (const file of notes) {
      const note = await noteOf(file, options)
      const isAlone = folders.get(foldersOf(file).join('/')) === 1
      parts.push(JSON.stringify(isAlone ? withoutOwnFolder(note) : note))
    }
    const body = new Blob([`{"code":${JSON.stringify(code.value)},"notes":[`, parts.join(), ']}'])
    if (body.size > MAX_BYTES) return TOO_MANY
    await post(body)
    const sent = count(notes.length, 'note')
    notes = []
    chosen.textContent = ''
    code.value = ''
    // Otherwise, reloading the page would fill in the used code again.
    history.replaceState(null, '', location.pathname)
    return `${sent} sent. Now review them in Fendles.`
  } catch (error) {
    return error.message
  }
}

async function post(body) {
  const answer = await fetch(UPLOAD, { method: 'POST', body }).catch(() => null)
  const content = await answer?.json().catch(() => null)
  if (answer?.ok && content) return
  // Hotels and companies may answer every request with their sign-in page, which isn't JSON.
  if (!answer || answer.ok) {
    throw new Error('Fendles can’t be reached. Check your connection and try again.')
  }
  // A proxy may accept less than the server.
  const problem = answer.status === 413 ? TOO_MANY : 'That didn’t work. Try again later.'
  throw new Error(content?.message ?? problem)
}

async function noteOf(file, { outerFolders, areShortened }) {
  const folders = foldersOf(file).map((name) => (areShortened ? name.replace(SHORT_ID, '') : name))
  const text = textOf(await bytesOf(file))
  const [, heading] = (areShortened && /^# (.+)/.exec(text)) || []
  return {
    text,
    isPlainText: /\.txt$/i.test(file.name),
    title: heading ?? file.name.replace(NOTE_FILE, ''),
    folder: folders.slice(outerFolders).join('/'),
    changedAt: new Date(file.lastModified).toISOString(),
  }
}

/** Ids contain digits and letters, unlike the ends of "Invoice 10234" and "Coffee decaf". */
function haveShortenedNames() {
  const ids = notes.map(({ name }) => SHORT_ID.exec(name)?.[1])
  return !ids.includes(undefined) && /\d/.test(ids.join()) && /[a-f]/.test(ids.join())
}

/** Browsers refuse to read a file that has been changed or moved since it was chosen. */
function bytesOf(file) {
  return file.arrayBuffer().catch(() => {
    throw new Error(`“${file.name}” has been changed or moved. Choose the notes again.`)
  })
}

/** Counts the notes in each folder, including those in the folders inside it. */
function countNotesInFolders() {
  const counts = new Map()
  for (const file of notes) {
    const folders = foldersOf(file)
    for (const level of folders.keys()) {
      const path = folders.slice(0, level + 1).join('/')
      counts.set(path, (counts.get(path) ?? 0) + 1)
    }
  }
  return counts
}

/**
 * Counts the folders around all notes, which don't become fendles: the chosen one, and those that programs put around an
 * export. If there are no other folders, the innermost one becomes a fendle.
 */
function countOuterFolders(folders) {
  const count = [...folders.values()].filter((notesInside) => notesInside === notes.length).length
  return count > 0 && count === folders.size ? count - 1 : count
}

/** Some programs put each note into a folder of its own, together with its pictures. Removes that folder. */
function withoutOwnFolder(note) {
  const folders = note.folder.split('/')
  const lastFolder = folders.pop()
  const isNamedByFolder =
    note.title === lastFolder || /^(?:index|README|[Rr]eadme)$/.test(note.title)
  if (lastFolder === '' || !isNamedByFolder) return note
  return { ...note, title: lastFolder, folder: folders.join('/') }
}

function foldersOf(file) {
  return inExport(file.webkitRelativePath).split('/').slice(0, -1)
}

function isNote({ name, webkitRelativePath: path }) {
  if (exportFolder === null) return NOTE_FILE.test(name)
  // Exports have notes only as ".md". Other text files were attached to a note.
  return name.endsWith('.md') && inExport(path).startsWith('Notes/')
}

/**
 * Our exports have the text in a picture or document as a separate file: "sun.png.txt" contains the text in "sun.png".
 * Elsewhere, such a file can be the only transcript of a recording.
 */
function isTextOfOtherFile(file, paths) {
  const path = pathOf(file)
  return path.endsWith('.txt') && paths.has(path.replace(/\.txt$/, ''))
}

/**
 * Finds a note by the header that our exports write at the top. Other folders can contain a folder "Notes" too. People may
 * also choose only a part of an unpacked export, so this looks elsewhere if that folder has no such note.
 */
async function findExportedNote(files) {
  const isInNotes = (file) => EXPORTED_NOTES.test(file.webkitRelativePath)
  const candidates = files.filter(({ name }) => name.endsWith('.md'))
  candidates.sort((a, b) => isInNotes(b) - isInNotes(a))
  for (const file of candidates.slice(0, MAX_HEADERS_READ)) {
    const start = await file.slice(0, 100).text()
    if (EXPORTED_START.test(start)) return file
  }
}

function inExport(path) {
  return exportFolder === null ? path : path.slice(exportFolder.length)
}

/** Whether a file or a folder above it is hidden. Other programs store their settings in hidden folders. */
function isHidden(file) {
  return pathOf(file)
    .split('/')
    .some((name) => name.startsWith('.'))
}

/** The path that begins with the chosen folder. Files that were chosen one by one only have a name. */
function pathOf({ name, webkitRelativePath }) {
  return webkitRelativePath || name
}

const OLD_ENCODINGS = {
  ar: 'windows-1256',
  el: 'windows-1253',
  he: 'windows-1255',
  ja: 'shift_jis',
  ko: 'euc-kr',
  th: 'windows-874',
  zh: 'gb18030',
}
const OLD_LATIN_ENCODINGS = {
  cs: 'windows-1250',
  hr: 'windows-1250',
  hu: 'windows-1250',
  lt: 'windows-1257',
  lv: 'windows-1257',
  pl: 'windows-1250',
  ro: 'windows-1250',
  sk: 'windows-1250',
  sl: 'windows-1250',
  tr: 'windows-1254',
}

/**
 * Encodings with two bytes for each character, and frequent characters in each. Text in another encoding hardly ever
 * contains these by chance. Big5 lacks the comma and full stop, which are the "¡A" and "¡C" of Spanish texts.
 */
const EAST_ASIAN_ENCODINGS = {
  shift_jis: /[ぁ-んァ-ヶ]/g,
  'euc-jp': /[ぁ-んァ-ヶ]/g,
  'euc-kr': /[이다는을의에가고한하은지로]/g,
  gb18030: /[的一是不了在有我这中大人来上个国到们时，。]/g,
  big5: /[的一是不了在有我這中大人來上個國到們時]/g,
}

/** Returns undefined if the text isn't in one of these encodings. */
function eastAsianEncodingOf(bytes) {
  return Object.keys(EAST_ASIAN_ENCODINGS).find((encoding) => {
    try {
      const text = new TextDecoder(encoding, { fatal: true }).decode(bytes)
      const countOf = (kind) => text.match(kind)?.length ?? 0
      // One in 40 is enough, because some texts are mostly names.
      return countOf(EAST_ASIAN_ENCODINGS[encoding]) * 40 >= countOf(/[^\0-\x7f]/g)
    } catch {
      return false
    }
  })
}

/**
 * Decodes a text file. Old ones aren't always in UTF-8, so their encoding is guessed from frequent characters and the
 * browser's language.
 */
function textOf(bytes) {
  const [first, second] = new Uint8Array(bytes)
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    const eastAsian = eastAsianEncodingOf(bytes)
    if (eastAsian) return new TextDecoder(eastAsian).decode(bytes)
    const [language] = navigator.language.split('-')
    const western = new TextDecoder('windows-1252').decode(bytes)
    // If most letters have accents, as in "Ïðèâåò", the text is in another alphabet, most likely that of the browser's
    // language.
    const countOf = (kind) => western.match(kind)?.length ?? 0
    const encoding =
      countOf(/[^\0-\x7f]/g) <= countOf(/[a-z]/gi)
        ? (OLD_LATIN_ENCODINGS[language] ?? 'windows-1252')
        : (OLD_ENCODINGS[language] ?? 'windows-1251')
    return new TextDecoder(encoding).decode(bytes)
  }
}

function chosenWording({ count: notesChosen, tooLong, others }) {
  if (notesChosen + tooLong.length === 0) {
    return 'This contains no Markdown or text files. Unpack archives such as zip files first.'
  }
  const names = tooLong.map(({ name }) => `“${name}”`).join(', ')
  return [
    `${count(notesChosen, 'note')} chosen.`,
    names && `Too long for a note: ${names}.`,
    others > 0 && `${count(others, 'other file')} ${others === 1 ? 'stays' : 'stay'} here.`,
  ]
    .filter(Boolean)
    .join(' ')
}

function say(message, field) {
  outcome.textContent = message
  field?.focus()
}

function setBusy(isBusy) {
  for (const field of form.elements) field.disabled = isBusy
}

function count(n, noun) {
  return `${n.toLocaleString('en')} ${noun}${n === 1 ? '' : 's'}`
}

function byId(id) {
  return document.getElementById(id)
}
