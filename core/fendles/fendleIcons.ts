export const FENDLE_ICONS = [
  { emoji: '\u{1F4DA}', label: 'Books' },
  { emoji: '\u{1F372}', label: 'Food' },
  { emoji: '\u{2708}\u{FE0F}', label: 'Travel' },
  { emoji: '\u{1F3E0}', label: 'Home' },
  { emoji: '\u{1F4A1}', label: 'Ideas' },
  { emoji: '\u{1F3AC}', label: 'Films' },
  { emoji: '\u{1F3B5}', label: 'Music' },
  { emoji: '\u{1F331}', label: 'Garden' },
  { emoji: '\u{1F4BC}', label: 'Work' },
  { emoji: '\u{2764}\u{FE0F}', label: 'Favourites' },
  { emoji: '\u{1F3A8}', label: 'Art' },
  { emoji: '\u{2B50}', label: 'Star' },
] as const
