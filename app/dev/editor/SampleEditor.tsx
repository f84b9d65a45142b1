import { parsePageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect, useRef } from 'react'
import { applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import { EditorFrame } from '../../parts/editor/EditorFrame'
import type { EditorFrameHandle } from '../../parts/editor/editorFrameProps'
import { editorFonts, editorTheme } from '../../parts/editor/editorTheme'
import { readEnvelope } from '../../parts/editor/host/createEditorHost'
import type { SampleNote } from './wire'

type Props = {
  note: SampleNote
  person: { name: string; color: string }
  textScale: number
}

const SESSION = idFrom<NoteId>('sample')
const PAGE = 'page'

/** An editor for a document that isn't in any library. */
export function SampleEditor({ note, person, textScale }: Props) {
  const frame = useRef<EditorFrameHandle>(null)
  const theme = useTheme()
  const send = (message: PhoneMessage) => {
    const envelope: Envelope<PhoneMessage> = { sessionId: SESSION, message }
    frame.current?.post(JSON.stringify(envelope))
  }

  const receive = (sent: unknown) => {
    const message = parsePageMessage(readEnvelope(sent)?.message)
    if (message?.type === 'ready') {
      send(editorTheme(theme))
      const state = base64OfBytes(Y.encodeStateAsUpdate(note.document))
      const options = { readOnly: false, textScale, person, placeholder: 'Write something' }
      send({ type: 'open', noteId: SESSION, state, ...options })
      void editorFonts().then((fonts) => send({ ...editorTheme(theme), fonts }))
    } else if (message?.type === 'update') {
      Y.applyUpdate(note.document, bytesOfBase64(message.update), PAGE)
    } else if (message?.type === 'awareness') {
      applyAwarenessUpdate(note.awareness, bytesOfBase64(message.update), PAGE)
    }
  }

  useEffect(() => {
    const onUpdate = (update: Uint8Array, origin: unknown) => {
      if (origin !== PAGE) send({ type: 'update', update: base64OfBytes(update) })
    }
    const onPresence = (
      { added, updated, removed }: Record<'added' | 'updated' | 'removed', number[]>,
      origin: unknown,
    ) => {
      if (origin === PAGE) return
      const people = [...added, ...updated, ...removed]
      const update = encodeAwarenessUpdate(note.awareness, people)
      send({ type: 'awareness', update: base64OfBytes(update) })
    }
    note.document.on('update', onUpdate)
    note.awareness.on('update', onPresence)
    return () => {
      note.document.off('update', onUpdate)
      note.awareness.off('update', onPresence)
    }
  })

  return <EditorFrame ref={frame} onEnvelope={receive} />
}
