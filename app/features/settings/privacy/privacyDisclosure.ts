/** The day on which the disclosure last changed. */
export const PRIVACY_DISCLOSURE_UPDATED = '2026-10-21'

export const PRIVACY_SECTIONS = [
  {
    heading: 'Overview',
    paragraphs: [
      'Fendles saves your notes and keeps them in step on your devices. They are private to your account: we never sell them, never show them to advertisers and never train AI models on them.',
      'You can delete your account at any time in Settings.',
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
      'To sync your library, Fendles stores your notes and the dates they carry, your tasks with their days, times, repeats and time zones, your fendles, attachments and chats, events of the calendars you connect, and the places, books, films and people found in your notes.',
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
  {
    heading: 'Deleting your data',
    paragraphs: [
      '“Delete account” in Settings deletes your account for good, with your notes, tasks, fendles, chats and uploaded files.',
    ],
  },
]
