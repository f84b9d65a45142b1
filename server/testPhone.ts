import { newId } from '@fendles/core/ids/recordId'
import { openTestDevice } from './testDevice'
import { appendLine, saveNote } from './testWrites'

// A phone in a process of its own, for a test that kills it: it writes and syncs without end, and
// says what it has saved.

const { SERVER_FOLDER = '', SERVER_URL = '', USER_ID = '', AUTHORIZATION = '' } = process.env
const [log = ''] = process.argv.slice(2)

const phone = await openTestDevice(
  { folder: SERVER_FOLDER, url: SERVER_URL },
  { userId: USER_ID, getHeaders: async () => ({ authorization: AUTHORIZATION }) },
  'phone',
)
phone.connect()
for (;;) {
  const line = newId()
  await phone.write(async (ctx) => {
    await appendLine(ctx, { id: log, line })
    await saveNote(ctx, { id: newId(), content: line })
  })
  process.stdout.write(`${line}\n`)
  await new Promise((resolve) => setTimeout(resolve, 5))
}
