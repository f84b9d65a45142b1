import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { AttachmentMime } from '@fendles/core/wire/attachments'
import { paths } from '@fendles/core/wire/paths'
import {
  type CreateAttachmentUploadRequest,
  createAttachmentUploadResponseSchema,
} from '@fendles/core/wire/uploads'
import { saveFileText } from '../files/reading/readFileText'
import type { Ask } from '../people/sessionClient'
import type { AccountRows } from '../storage/accountRows'
import { sampleId, sampleNoteId } from './sampleOperations'
import type { SampleNote } from './sampleTypes'
import { PICTURES } from './storeSamplePictures'

const FILES = join(import.meta.dirname, 'files')
const PICTURE_SIZE = { width: 960, height: 720 }
const FILM_SIZE = { width: 640, height: 400, durationSec: 12 }

const TYPES: Record<string, AttachmentMime> = {
  '.csv': 'text/csv',
  '.md': 'text/markdown',
  '.pdf': 'application/pdf',
  '.txt': 'text/plain',
}

export const CRUMBLE_CARD = `Apple crumble
Serves 6
Ingredients
6 apples
150 g flour
100 g cold butter
80 g sugar
Method
1. Slice the apples into a dish.
2. Rub flour, butter and sugar
into crumbs.
3. Bake for 40 minutes at 190 °C.`

export async function sendFiles(rows: AccountRows, ask: Ask, note: SampleNote): Promise<void> {
  for (const [file, description] of note.pictures ?? []) {
    const filename = `${file}.webp`
    const bytes = await readFile(join(PICTURES, filename))
    const picture = { kind: 'image', mime: 'image/webp', ...PICTURE_SIZE } as const
    const id = sampleId(`picture ${file}`)
    await send(ask, note, bytes, { ...picture, id, filename, description })
    // Save the picture's text now, even if it is empty. Otherwise, the server would look for text
    // in every picture, which takes minutes.
    const words = file === 'crumble-card' ? CRUMBLE_CARD : ''
    saveFileText(rows, { id, noteId: sampleNoteId(note.note) }, { words })
  }
  for (const filename of note.files ?? []) {
    const bytes = await readFile(join(FILES, filename))
    if (filename.endsWith('.mp4')) {
      const film = { kind: 'video', mime: 'video/mp4', ...FILM_SIZE } as const
      await send(ask, note, bytes, { ...film, id: sampleId(`file ${filename}`), filename })
      continue
    }
    const mime = TYPES[extname(filename)] ?? 'application/octet-stream'
    const kind = mime === 'application/pdf' ? 'pdf' : 'file'
    await send(ask, note, bytes, { id: sampleId(`file ${filename}`), kind, mime, filename })
  }
}

type Announced = Omit<CreateAttachmentUploadRequest, 'byteSize' | 'inline' | 'addedAt'>

async function send(ask: Ask, { note }: SampleNote, bytes: Buffer, file: Announced): Promise<void> {
  const addedAt = new Date().toISOString()
  const body = { ...file, byteSize: bytes.length, inline: false, addedAt }
  const answer = await ask(paths.files.upload(sampleNoteId(note)), { method: 'POST', body })
  const { uploadUrl } = createAttachmentUploadResponseSchema.parse(await answer.json())
  if (!uploadUrl) return
  const sent = await fetch(uploadUrl, { method: 'PUT', body: new Uint8Array(bytes) })
  if (!sent.ok) throw new Error(`The file “${file.filename}” was refused: ${await sent.text()}`)
}
