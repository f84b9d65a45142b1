/** The genres that books can have in the app. Web pages name many more, which are ignored. */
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

const MAX_SUBJECTS = 3

export function bookSubjects(genres: readonly string[] = []): string[] {
  const subjects = genres.filter((genre) => BOOK_SUBJECTS.includes(genre))
  return [...new Set(subjects)].slice(0, MAX_SUBJECTS)
}
