import type { SampleEntry, SampleFendle, SampleThing } from './sampleTypes'

export function entriesOf(library: readonly SampleFendle[]): SampleEntry[] {
  return library.flatMap(({ holds = [], fendles = [] }) => [...holds, ...entriesOf(fendles)])
}

/** A thing that several notes mention is listed several times. */
export function thingsOf(library: readonly SampleFendle[]): SampleThing[] {
  return entriesOf(library).flatMap((entry) => {
    if ('note' in entry) return [entry.page ?? [], entry.about ?? []].flat()
    return 'kind' in entry ? [entry] : []
  })
}
