import type { SampleEntry, SampleFendle, SampleThing } from './sampleTypes'

export function entriesOf(library: readonly SampleFendle[]): SampleEntry[] {
  return library.flatMap(({ holds = [], fendles = [] }) => [...holds, ...entriesOf(fendles)])
}

/** Those on fendles and those of notes. A thing that several notes name comes as often. */
export function thingsOf(library: readonly SampleFendle[]): SampleThing[] {
  return entriesOf(library).flatMap((entry) => {
    if ('note' in entry) return [entry.page ?? [], entry.about ?? []].flat()
    return 'kind' in entry ? [entry] : []
  })
}
