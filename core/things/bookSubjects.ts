/** What a book can be about. What pages call it is brought to one of these. */
export const BOOK_SUBJECTS: readonly string[] = [
  'Art',
  'Biography',
  'Business',
  'Children',
  'Classics',
  'Comics',
  'Cooking',
  'Crime',
  'Essays',
  'Family',
  'Fantasy',
  'Fiction',
  'Gardening',
  'Health',
  'History',
  'Horror',
  'Humour',
  'Language',
  'Music',
  'Nature',
  'Philosophy',
  'Poetry',
  'Politics',
  'Psychology',
  'Religion',
  'Romance',
  'Science',
  'Science fiction',
  'Society',
  'Technology',
  'Travel',
]

const SHOWN = 3

/** The subjects among a book's genres, as many as its page names. */
export function bookSubjects(genres: readonly string[] = []): string[] {
  const known = genres.filter((genre) => BOOK_SUBJECTS.includes(genre))
  return [...new Set(known)].slice(0, SHOWN)
}
