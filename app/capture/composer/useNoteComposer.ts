import type { PageMessage, PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { usePhoneEditorHost } from '../../editor/host/PhoneEditorProvider'
import type { NoteEditorHandle } from '../../editor/NoteOnPage'
import { useClient } from '../../library/useClient'
import { openLink } from '../../links/openLink'
import { pastedSource } from '../../platform/pastedSource'
import { useNoteRecorder } from '../../voice/useNoteRecorder'
import { addToDraft } from '../files/addToDraft'
import { askToDiscard } from './askToDiscard'
import type { ComposerHost } from './composerHost'
import type { ComposerView } from './composerViews'
import { createNoteComposer } from './createNoteComposer'

type Options = {
  /** Its place isn't free yet, so the draft stays closed. */
  held?: boolean
}

/** A composer for one new note, and what its surfaces draw of it. */
export function useNoteComposer(host: ComposerHost, { held = false }: Options = {}): ComposerView {
  const client = useClient()
  const { finishTyping } = usePhoneEditorHost()
  const editor = useRef<NoteEditorHandle>(null)
  const [wordsHeight, setWordsHeight] = useState(0)
  const voice = useNoteRecorder()
  const [composer] = useState(() => {
    const blur = () => editor.current?.blur()
    const focus = () => editor.current?.focus()
    return createNoteComposer(client, { blur, focus, finishTyping, recorder: voice.recorder }, host)
  })
  const { dispatch, closeAndWait } = composer
  const { state, text, isEmpty, draftProblem } = useSyncExternalStore(
    composer.subscribe,
    composer.getSnapshot,
  )
  useEffect(() => composer.setHost(host), [composer, host])
  useEffect(() => (held ? undefined : composer.open()), [composer, held])

  function hear(message: PageMessage): void {
    if (message.type === 'body-measure') setWordsHeight(message.height)
    else if (message.type === 'escape') dispatch({ type: 'escape' })
    else if (message.type === 'link-press') void openLink(message.href)
    else if (message.type === 'paste') void addPasted(message.files)
  }

  async function addPasted(pasted: readonly PastedFile[]): Promise<void> {
    if (!text) return
    const picked = await Promise.all(pasted.map(pastedSource))
    const refusal = await addToDraft(client.files, text, picked)
    if (refusal) dispatch({ type: 'pickFailed', message: refusal })
  }

  const problem = draftProblem ?? state.line
  const onDiscard = isEmpty ? null : () => askToDiscard(() => dispatch({ type: 'discard' }))
  return {
    state,
    dispatch,
    closeAndWait,
    screenChanged: () => dispatch({ type: 'screenChanged' }),
    sheet: {
      line: problem,
      canSend: !isEmpty && voice.state === null,
      onSend: () => dispatch({ type: 'send' }),
      onDiscard,
    },
    page: {
      notice: problem,
      onSave: () => dispatch({ type: 'check' }),
      onBack: () => dispatch({ type: 'back' }),
      onDiscard,
    },
    voice,
    editor: {
      ref: editor,
      text,
      onMessage: hear,
      writeOn: () => editor.current?.writeOn(),
      wordsHeight,
    },
  }
}
