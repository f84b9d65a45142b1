// The answers that `sampleModel` gives about the sample library. Notes and tasks have the same
// names as in the other files of this folder. Fendles are identified by their paths.

export const fits: Record<string, [fendle: string, confidence: number]> = {
  'gunnar and apples': ['Kitchen / Bread', 0.97],
  'coffee for altos': ['Choir', 0.94],
  straw: ['Garden', 0.92],
  'ferry in winter': ['Travel / Islands close by', 0.78],
  'microscope lamp': ['Family / Presents', 0.71],
  'plumber number': ['Home', 0.66],
}

/**
 * These three notes return in `newShape` under “By the water / Swimming”, together with a task,
 * and “Winter swimming” is listed in `leftOut`. A change to the name or the notes here therefore
 * has to be carried over to both.
 */
export const newFendles = [
  {
    name: 'Winter swimming',
    description: 'Cold water, warm saunas, and who comes along.',
    notes: ['cold bath house', 'two minutes', 'swimming gloves'],
  },
]

/**
 * Keyed by the name of a fendle. The choir's own entry in the library has no description, so the
 * text here does not compete with one there.
 */
export const descriptions: Record<string, string> = {
  Choir: 'Rehearsals, concerts, and what the tenors have to know.',
  Ideas: 'Things that nobody has asked for yet.',
}

export const order = {
  merges: [],
  moves: [{ fendle_path: 'Work / Plants I trust', into_path: 'Garden' }],
}

/**
 * The keys are paths, so “By the water / Islands” and “By the water / Swimming” share one parent.
 * `notes` mixes the short names of notes with the full titles of tasks: “diorama” is a note, “Find
 * the rain trousers” a task. Both have to match the library to the letter, including the curly
 * apostrophes. Entries can come from different places: “School” takes “diorama” from a nested
 * fendle and “who needs what” from “Family” itself.
 */
export const newShape: Record<string, { description: string; notes: string[] }> = {
  'By the water / Islands': {
    description: 'Ferries, flat rocks and lighthouses.',
    notes: ['styrso', 'lighthouse idea', 'ferry in winter'],
  },
  'By the water / Swimming': {
    description: 'Mostly in winter.',
    notes: ['cold bath house', 'two minutes', 'swimming gloves', 'Sign Juno’s swimming form'],
  },
  'Family / School': {
    description: 'What has to be in which bag, and on which day.',
    notes: ['diorama', 'seven times table', 'who needs what', 'Find the rain trousers'],
  },
  'Family / Mamma': {
    description: 'Her birthday, her photographs, her knee.',
    notes: [
      'call with mamma',
      'seventy speech',
      'long table',
      'Print the photographs for Mamma',
      'Call Mamma',
    ],
  },
  'Home / Money': {
    description: 'Bills, insurance, and what the meter says.',
    notes: [
      'insurance',
      'Cancel the old insurance',
      'Pay the dentist’s bill',
      'Read the electricity meter',
    ],
  },
  'Home / Bikes': {
    description: 'Numbers, papers and squeaks.',
    notes: ['bike service', 'cargo bike papers', 'Put name tags on the bikes'],
  },
  'Kitchen / Dinners': {
    description: 'What everybody eats on a Tuesday.',
    notes: [
      'red lentil soup',
      'muhammara',
      'week plan',
      'flat soup',
      'flat soup again',
      'Defrost the soup',
    ],
  },
  'Garden / Beds': {
    description: 'What grows where, and in what.',
    notes: ['soil by bed', 'juno plan', 'compost', 'tomatoes compared', 'straw'],
  },
  'Ideas / Benches': {
    description: 'For the essay, and after it.',
    notes: ['essay', 'bench history', 'bench sites', 'Shorten the essay on benches'],
  },
}

/** Existing fendles that disappear when those in `newShape` are added. */
export const leftOut = [
  'Home / Bills and papers',
  'Family / Juno',
  'Garden / Juno’s bed',
  'Travel / Islands close by',
  'Winter swimming',
]

/** Notes that fit on none of the fendles. */
export const alone = ['heard on the tram', 'puddle festival', 'sketching habit']
/**
 * Lists the candidate paths for a note that could go to more than one fendle. In both entries the
 * first path is where the library keeps the note: “book circle” lies directly in “Books & films”,
 * and the second candidate is the “Reading” fendle nested inside it.
 */
export const unsure: Record<string, string[]> = {
  'mats and katrin': ['Family', 'Travel'],
  'book circle': ['Books & films', 'Books & films / Reading'],
}
