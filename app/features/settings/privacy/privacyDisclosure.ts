import { CRASH_REPORTS_URL, USAGE_EVENTS_URL } from '@fendles/app/base/config/buildConfig'
import { CUT_FILE_DAYS, RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'

/** Change this date whenever the disclosure changes. */
export const PRIVACY_DISCLOSURE_UPDATED = '2026-12-31'

type Section = { heading: string; paragraphs: string[] }

export const PRIVACY_SECTIONS: Section[] = [
  {
    heading: 'Overview',
    paragraphs: [
      'Fendles saves your notes and keeps them in step on your devices. They are private to your account and to those you share them with: we never sell them, never show them to advertisers and never train AI models on them.',
      'You can export your library or delete your account at any time in Settings.',
    ],
  },
  {
    heading: 'On your phone',
    paragraphs: [
      'Your phone keeps a copy of your notes, tasks and fendles, so that Fendles opens fast and works offline. The copy stays there when you sign out, unless you choose to clear it.',
    ],
  },
  {
    heading: 'What Fendles stores',
    paragraphs: [
      'To sync your library, Fendles stores your notes and the dates they carry, your tasks with their days, times, repeats and time zones, your fendles, attachments, recordings, recipes, shopping lists and chats, events of the calendars you connect, and the places, books, films and people found in your notes. With them it keeps your email address, your time zone, language and settings, what you last saw of shared notes, and where to send notifications if you allow them.',
      `A note that you delete can be brought back for ${RECENTLY_DELETED_DAYS} days. After that it is erased, with its files. A picture or file that you take out of a note’s text is erased after ${CUT_FILE_DAYS} days. Other things that you delete, such as events and fendles, are hidden, and erased only with your account.`,
    ],
  },
  {
    heading: 'Sharing',
    paragraphs: [
      'People see a note or fendle of yours only once you invite them, or put it on a fendle that they can see. The invitation shows your email address; after that they see your name, or the first part of the address if you gave none.',
      'When you stop sharing, your notes leave their libraries, on each device as soon as it is online. What they copied into their own notes stays there.',
    ],
  },
  {
    heading: 'AI features',
    paragraphs: [
      'While you allow AI processing, AI and lookup services file your notes, find tasks and dates, read attachments, write down voice notes, fetch details of links, places, films and books, and answer your questions in the chat.',
      'You can turn it on or off at any time above. With it off you can still save, read, search by word and organize your notes.',
    ],
  },
  {
    heading: 'Location',
    paragraphs: [
      'Sharing your location is up to you. Fendles uses it only while it is open, to show saved places near you first and to find places around you.',
    ],
  },
  { heading: 'Reports', paragraphs: [reportsWording()] },
  {
    heading: 'Exporting and deleting your data',
    paragraphs: [
      '“Export everything” in Settings downloads a zip of your library, in Markdown or JSON. Whoever has that file can read it.',
      '“Delete account” in Settings deletes your account for good, with your notes, tasks, fendles, chats and uploaded files. What you shared is also removed from other people’s libraries.',
    ],
  },
]

function reportsWording(): string {
  const reported = [CRASH_REPORTS_URL && 'errors', USAGE_EVENTS_URL && 'how it is used']
  const subjects = reported.filter(Boolean).join(' and ')
  return subjects === ''
    ? 'This app reports neither errors nor how you use it.'
    : `This app reports ${subjects} to its developers, together with your account ID. Your notes are never part of that.`
}
