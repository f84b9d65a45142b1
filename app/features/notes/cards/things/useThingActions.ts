import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { copyText } from '@fendles/app/base/frame/copyText'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useClient } from '@fendles/app/base/library/useClient'
import { openLink } from '@fendles/app/base/links/openLink'
import { webSearchUrl } from '@fendles/app/base/links/webSearch'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import {
  judgeNamedThing,
  saveNamedThingAsNote,
  undoNamedThingChange,
} from '@fendles/client/writes/things/namedThings'
import {
  removeThingFromNote,
  undoRemoveThingFromNote,
} from '@fendles/client/writes/things/removeThingFromNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { failure } from '@fendles/core/wording/failure'
import { useAddToNote } from '../../additions/useAddToNote'
import type { NoteThing } from './noteThings'
import type { ThingAction } from './thingActions'
import type { SpecialThing } from './thingState'
import type { ThingView } from './thingView'

type Options = {
  noteId: NoteId
  onShowInNote(at: CharRange): void
  onLook(thing: NoteThing): void
}

export function useThingActions({ noteId, onShowInNote, onLook }: Options) {
  const client = useClient()
  const addToNote = useAddToNote(noteId)

  function judge({ thing: { named }, url }: ThingView, verdict: 'confirmed' | 'rejected') {
    if (!named || url === null) return
    const judgement = { namedThingId: named.id, verdict, url }
    void changeWithMessage({
      change: () => client.write(judgeNamedThing, judgement),
      undo: (change) => client.write(undoNamedThingChange, change),
      did: verdict === 'confirmed' ? 'Link confirmed' : 'Looking for another link',
      failed: failure({ verb: 'change', object: 'that' }),
    })
  }

  function saveAsNote({ thing: { named } }: ThingView) {
    if (!named) return
    void changeWithMessage({
      change: () => client.write(saveNamedThingAsNote, named.id),
      undo: (madeId) => client.write(deleteNotes, [madeId]),
      did: 'Saved as a new note',
      failed: failure({ verb: 'save', object: 'that' }),
    })
  }

  const actions: Record<ThingAction, (view: ThingView) => void> = {
    open: ({ page, url }) => {
      if (page) openThing(page)
      else if (url) void openLink(url)
    },
    outside: ({ outside }) => void (outside && openLink(outside.url, outside.purpose)),
    look: ({ thing }) => onLook(thing),
    search: ({ title }) => void openLink(webSearchUrl(title)),
    settings: openAiSettings,
    add: ({ addedText }) => void addToNote(addedText),
    save: saveAsNote,
    copy: (view) => void copyThing(view),
    confirm: (view) => judge(view, 'confirmed'),
    reject: (view) => judge(view, 'rejected'),
    show: ({ range }) => range && onShowInNote(range),
    remove: ({ thing }) => removeThing(thing),
  }

  function removeThing({ named, saved }: NoteThing) {
    const thing = { noteId, named, thingId: saved?.thingId ?? null }
    void changeWithMessage({
      change: () => client.write(removeThingFromNote, thing),
      undo: (removal) => client.write(undoRemoveThingFromNote, removal),
      did: 'Removed from this note',
      failed: failure({ verb: 'remove', object: 'that' }),
    })
  }
  return (action: ThingAction, view: ThingView) => actions[action](view)
}

const COPIED = { wifi: 'Password', phone: 'Number', email: 'Address' }

async function copyThing({ special, url }: ThingView): Promise<void> {
  const text = special ? copiedText(special) : url
  if (text === null) return
  const what = special ? COPIED[special.kind] : 'Link'
  await copyText(text, { did: `${what} copied`, object: 'that' })
}

function copiedText(special: SpecialThing): string | null {
  return special.kind === 'wifi' ? special.password : special.value
}
