import { globSync } from 'node:fs'
import { API, type Checker, type Type, TypeFlags, type Symbol as TypeSymbol } from 'typescript/sync'

export type TextReader = { name: string; read(text: string): unknown }

/** Generates values of a type, with the text in every place where it fits. */
type Sample = { holdsText: boolean; of(text: string): unknown }

const ROOT = new URL('..', import.meta.url).pathname

/** Types from libraries can be infinitely nested. */
const MAX_DEPTH = 6

/** Values for parameters that never contain text from people, by name. */
const NAMED: Record<string, string> = {
  zone: 'Europe/Berlin',
  timeZone: 'Europe/Berlin',
  timezone: 'Europe/Berlin',
  locale: 'en',
  today: '2026-03-02',
  day: '2026-03-02',
  now: '2026-03-02T10:00:00.000Z',
  pattern: 'noon|midnight',
}

/**
 * All exported functions of `core/` that take text, found through the compiler, so that new ones are tested
 * automatically.
 */
export async function textReaders(): Promise<TextReader[]> {
  const api = new API({ cwd: ROOT })
  const [project] = api.createSnapshot({ openProjects: [`${ROOT}tsconfig.json`] }).getProjects()
  if (!project) throw new Error('The compiler found no project.')
  const { checker } = project
  const samples = createSamples(checker)
  const readers: TextReader[] = []
  const files = globSync('core/**/*.ts', {
    cwd: ROOT,
    exclude: ['**/node_modules', '**/*.test.ts', '**/test*.ts'],
  })
  for (const file of files.sort()) {
    const symbol = checker.getSymbolOfSourceFile(ROOT + file)
    for (const exported of symbol ? checker.getExportsOfModule(symbol) : []) {
      const [signature] = checker.getTypeOfSymbol(exported).getCallSignatures()
      const given = samples(signature?.getParameters() ?? [])
      if (!given.some(({ holdsText }) => holdsText)) continue
      const { [exported.name]: call } = await import(ROOT + file)
      const read = (text: string) => call(...given.map((sample) => sample.of(text)))
      readers.push({ name: `${file} ${exported.name}`, read })
    }
  }
  api.close()
  return readers
}

function createSamples(checker: Checker): (symbols: readonly TypeSymbol[]) => Sample[] {
  const always = (value: unknown): Sample => ({ holdsText: false, of: () => value })
  const nothing = always(undefined)
  const text: Sample = { holdsText: true, of: (written) => written }
  const samples = new Map<number, Sample>()
  let depth = 0

  function ofType(type: Type): Sample {
    const sample = samples.get(type.id)
    if (sample || depth === MAX_DEPTH) return sample ?? nothing
    // Cuts off a recursive type where it contains itself.
    samples.set(type.id, nothing)
    depth++
    const made = make(type)
    depth--
    samples.set(type.id, made)
    return made
  }

  /** Asks the compiler for all types at once, because each query takes time. */
  function ofSymbols(symbols: readonly TypeSymbol[]): Sample[] {
    return checker.getTypeOfSymbol(symbols).map((type, index) => {
      const sample = ofType(type)
      const value = NAMED[symbols[index]?.name ?? '']
      return sample === text && value ? always(value) : sample
    })
  }

  function make(type: Type): Sample {
    if (type.flags & (TypeFlags.String | TypeFlags.Unknown)) return text
    if (type.flags & TypeFlags.Number) return always(1)
    if (type.flags & TypeFlags.Null) return always(null)
    if (type.isLiteralType()) return always(type.value)
    if (type.isUnionType()) return ofUnion(type.getTypes().map(ofType))
    if (type.isTypeParameter()) return ofType(type.getConstraint() ?? checker.getStringType())
    // Ids are branded strings.
    if (type.isIntersectionType() && type.getTypes().some((part) => ofType(part) === text)) {
      return always('019c0000-0000-7000-8000-000000000000')
    }
    return ofObject(type)
  }

  const ofUnion = (all: Sample[]): Sample =>
    all.find((one) => one === text) ??
    all.find(({ holdsText }) => holdsText) ??
    all.find((one) => one !== nothing && one.of('') !== null) ??
    nothing

  function ofObject(type: Type): Sample {
    const name = type.getSymbol()?.name ?? ''
    if (/^(?:Readonly)?Map$/.test(name)) return always(new Map())
    if (/^(?:Readonly)?Set$/.test(name)) return always(new Set())
    if (name === 'Date') return always(new Date('2026-03-02T10:00:00Z'))
    const element = type.isTupleType() ? undefined : type.getNumberIndexType()
    if (element) {
      const one = ofType(element)
      return { ...one, of: (written) => (one === nothing ? [] : [one.of(written)]) }
    }
    const [signature] = type.getCallSignatures()
    if (signature) {
      const result = ofType(signature.getReturnType())
      return { holdsText: false, of: (written) => () => result.of(written) }
    }
    const properties = type.getProperties()
    const parts = ofSymbols(properties)
    return {
      holdsText: parts.some(({ holdsText }) => holdsText),
      of: (written) =>
        Object.fromEntries(properties.map(({ name }, at) => [name, parts[at]?.of(written)])),
    }
  }

  return ofSymbols
}
