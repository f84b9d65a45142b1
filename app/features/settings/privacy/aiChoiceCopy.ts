import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'

export const AI_CHOICE_COPY = {
  title: 'AI and your notes',
  intro:
    'Fendles can use AI and lookup services to file your notes, answer chat, read attachments and turn speech into text. When enabled, only what each job needs is sent to:',
  recipients: [
    'AI models that file notes, read attachments and answer chat',
    'Search models that let you search your notes by meaning',
    'Speech-to-text services for voice notes and dictation',
    'Lookup services for links you save and places, films and books you mention',
  ],
  fullList: 'More detail is in Settings → How your data is handled.',
  fullListInSettings: 'How your data is handled is summarized below.',
  offIntro:
    'If you keep it off, you can still save, read, search by word and organize notes yourself. These are off:',
  offList:
    'voice notes and dictation, link previews, place, film and book details, automatic tasks and dates, reading attachments, the Librarian, chat, and search by meaning.',
  changeIt: aiOff.changeIt,
  allow: 'Allow AI processing',
  decline: 'Keep AI processing off',
  saving: 'Saving…',
  saveFailedMessage: failure({
    verb: 'save',
    object: 'your choice',
    detail: 'check your connection',
  }),
}
