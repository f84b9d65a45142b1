import { type PhoneFactsFile, parseFacts } from './phoneFactsFile'

/** Facts about the phone rather than an account. They are needed before a library is open. */
const PHONE_FACT_NAMES = [
  'pref_theme_preference',
  'pref_ground_preference',
  'brand_first_open_seen_v1',
  'pref_testing_pr_label',
  'pref_testing_launch_counter',
  'pref_testing_return_notice',
  'pref_ota_reload_attempts',
  'owner_user_id',
  'library_copies',
  'library_addresses',
  'unfinished_clearing',
  'code_request',
] as const

export type PhoneFactName = (typeof PHONE_FACT_NAMES)[number]

export type PhoneFacts = {
  get(name: PhoneFactName): string | null
  set(name: PhoneFactName, value: string): void
  remove(name: PhoneFactName): void
}

/** Reads a fact from the library of an earlier build. */
export type OlderFacts = { read(name: PhoneFactName): string | null }

const MIGRATED = '_carried_from_old_database'

export function createPhoneFacts(file: PhoneFactsFile, olderFacts?: OlderFacts): PhoneFacts {
  let cached = new Map<string, string>()
  /** Undefined before the first read. */
  let cachedText: string | null | undefined
  /** Decided by the first read, because setting a fact creates the file. */
  let isMigrationDue: boolean | undefined

  // Reads the file each time, because in browsers another window may have changed it.
  function load(): Map<string, string> {
    const text = file.read()
    if (text !== cachedText) {
      cached = (text === null ? null : parseFacts(text)) ?? new Map()
      cachedText = text
      isMigrationDue ??= text === null
    }
    if (isMigrationDue && olderFacts) isMigrationDue = !copyOlderFacts(cached, olderFacts, file)
    return cached
  }

  function change(alter: (facts: Map<string, string>) => void): void {
    const facts = new Map(load())
    alter(facts)
    file.write(textOf(facts))
  }

  return {
    get: (name) => load().get(name) ?? null,
    set: (name, value) => change((facts) => facts.set(name, value)),
    remove: (name) => change((facts) => facts.delete(name)),
  }
}

/** Returns false if the older library can't be read, so that the next call tries again. */
function copyOlderFacts(
  facts: Map<string, string>,
  olderFacts: OlderFacts,
  file: PhoneFactsFile,
): boolean {
  try {
    for (const name of PHONE_FACT_NAMES) {
      const value = olderFacts.read(name)
      if (value !== null && !facts.has(name)) facts.set(name, value)
    }
  } catch {
    return false
  }
  facts.set(MIGRATED, '1')
  try {
    file.write(textOf(facts))
  } catch {
    // If writing fails, the facts are kept for this run and copied again at the next start.
  }
  return true
}

function textOf(facts: Map<string, string>): string {
  return JSON.stringify(Object.fromEntries(facts))
}
