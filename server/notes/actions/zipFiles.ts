import { crc32 } from 'node:zlib'
import { instantToWall } from '@fendles/core/dates/zones'
import { nextTurn } from '../../jobs/nextTurn'

export type ZippedFile = {
  /** The path in the archive, with "/" between folders. A folder's path ends in "/". */
  name: string
  changedAt: Date
  read(): readonly Uint8Array[] | AsyncIterable<Uint8Array>
}

type Entry = {
  name: Buffer
  time: number
  /** The offset in the archive. */
  start: number
  size: number
  crc: number
  /** Whether the size and checksum follow after the data, because they weren't known before. */
  isStream: boolean
}

/** Small files are collected into chunks of this size, so that they aren't sent one by one. */
const MIN_CHUNK_BYTES = 64 * 1024
/** How many files to add before other requests get a turn. */
const FILES_PER_TURN = 100

// The maximum values of the normal fields. Larger numbers go into Zip64 fields.
const MAX_UINT32 = 0xffff_ffff
const MAX_UINT16 = 0xffff

const [FILE, DESCRIPTOR, ENTRY] = [0x04034b50, 0x08074b50, 0x02014b50]
const [END, LARGE_END, LARGE_END_LOCATOR] = [0x06054b50, 0x06064b50, 0x07064b50]
const SLASH = 0x2f
const [PLAIN_VERSION, LARGE_VERSION] = [20, 45]
/** Marks the archive as made on Unix. Otherwise some programs read file names in an old character set. */
const MADE_ON_UNIX = 3 << 8
const [FILE_RIGHTS, FOLDER_RIGHTS] = [0o100644, 0o40755]

/**
 * Creates a zip archive piece by piece, so that large videos are never completely in memory. Nothing is compressed,
 * because pictures and videos already are.
 *
 * `fflate`, with which the tests read archives, would store the server's local time, and take several times as long for
 * the checksums.
 */
export async function* zipFiles(
  files: Iterable<ZippedFile> | AsyncIterable<ZippedFile>,
  /** The recipient's time zone, because zip archives store local times. */
  zone: string,
): AsyncGenerator<Uint8Array> {
  const entries: Entry[] = []
  let pieces: Uint8Array[] = []
  let waiting = 0
  let length = 0

  function add(piece: Uint8Array): void {
    pieces.push(piece)
    waiting += piece.length
    length += piece.length
  }
  function* sendable(): Generator<Uint8Array> {
    if (waiting < MIN_CHUNK_BYTES) return
    yield Buffer.concat(pieces, waiting)
    pieces = []
    waiting = 0
  }

  for await (const { name, changedAt, read } of files) {
    const content = read()
    const time = zipTime(new Date(instantToWall(changedAt.getTime(), zone)))
    const isStream = !Array.isArray(content)
    const entry = { name: Buffer.from(name), time, start: length, size: 0, crc: 0, isStream }
    const include = (bytes: Uint8Array) => {
      entry.size += bytes.length
      entry.crc = crc32(bytes, entry.crc)
    }
    if (Array.isArray(content)) {
      for (const bytes of content) include(bytes)
      add(fileHeader(entry))
      for (const bytes of content) add(bytes)
    } else {
      add(fileHeader(entry))
      for await (const bytes of content) {
        include(bytes)
        add(bytes)
        yield* sendable()
      }
      add(descriptor(entry))
    }
    entries.push(entry)
    yield* sendable()
    if (entries.length % FILES_PER_TURN === 0) await nextTurn()
  }

  const start = length
  for (const [index, entry] of entries.entries()) {
    add(indexEntry(entry))
    if (index % FILES_PER_TURN === 0) await nextTurn()
    yield* sendable()
  }
  add(end({ count: entries.length, start, size: length - start }))
  yield Buffer.concat(pieces, waiting)
}

function fileHeader(entry: Entry): Buffer {
  const header = Buffer.alloc(30)
  header.writeUInt32LE(FILE)
  writeFacts(header, 4, entry.isStream ? { ...entry, crc: 0, size: 0 } : entry)
  return Buffer.concat([header, entry.name])
}

/** The size and checksum that follow a stream's data. */
function descriptor({ crc, size }: Entry): Buffer {
  const isLarge = size >= MAX_UINT32
  const facts = Buffer.alloc(isLarge ? 24 : 16)
  facts.writeUInt32LE(DESCRIPTOR)
  facts.writeUInt32LE(crc, 4)
  for (const at of isLarge ? [8, 16] : [8, 12]) {
    if (isLarge) facts.writeBigUInt64LE(BigInt(size), at)
    else facts.writeUInt32LE(size, at)
  }
  return facts
}

/** An entry of the central directory at the end of the archive, by which programs find the files. */
function indexEntry(entry: Entry): Buffer {
  const { name, size, start } = entry
  const isLarge = size >= MAX_UINT32 || start >= MAX_UINT32
  const header = Buffer.alloc(46)
  header.writeUInt32LE(ENTRY)
  header.writeUInt16LE(MADE_ON_UNIX | (isLarge ? LARGE_VERSION : PLAIN_VERSION), 4)
  writeFacts(header, 6, isLarge ? { ...entry, size: MAX_UINT32 } : entry)
  header.writeUInt16LE(name.at(-1) === SLASH ? FOLDER_RIGHTS : FILE_RIGHTS, 40)
  header.writeUInt32LE(isLarge ? MAX_UINT32 : start, 42)
  if (!isLarge) return Buffer.concat([header, name])
  const numbers = Buffer.alloc(28)
  numbers.writeUInt16LE(1)
  numbers.writeUInt16LE(24, 2)
  for (const [index, value] of [size, size, start].entries()) {
    numbers.writeBigUInt64LE(BigInt(value), 4 + index * 8)
  }
  header.writeUInt16LE(LARGE_VERSION, 6)
  header.writeUInt16LE(numbers.length, 30)
  return Buffer.concat([header, name, numbers])
}

/** Writes the fields that a file's header and its directory entry have in common. */
function writeFacts(header: Buffer, at: number, { name, time, size, crc, isStream }: Entry): void {
  header.writeUInt16LE(PLAIN_VERSION, at)
  // Bit 11 says that the names are in UTF-8.
  header.writeUInt16LE(isStream ? 0x0808 : 0x0800, at + 2)
  header.writeUInt32LE(time, at + 6)
  header.writeUInt32LE(crc, at + 10)
  header.writeUInt32LE(size, at + 14)
  header.writeUInt32LE(size, at + 18)
  header.writeUInt16LE(name.length, at + 22)
}

function end({ count, start, size }: { count: number; start: number; size: number }): Buffer {
  const isLarge = count >= MAX_UINT16 || start >= MAX_UINT32 || size >= MAX_UINT32
  const plain = Buffer.alloc(22)
  plain.writeUInt32LE(END)
  for (const at of [8, 10]) plain.writeUInt16LE(isLarge ? MAX_UINT16 : count, at)
  plain.writeUInt32LE(isLarge ? MAX_UINT32 : size, 12)
  plain.writeUInt32LE(isLarge ? MAX_UINT32 : start, 16)
  if (!isLarge) return plain
  const large = Buffer.alloc(76)
  large.writeUInt32LE(LARGE_END)
  large.writeBigUInt64LE(44n, 4)
  for (const at of [12, 14]) large.writeUInt16LE(LARGE_VERSION, at)
  for (const [index, value] of [count, count, size, start].entries()) {
    large.writeBigUInt64LE(BigInt(value), 24 + index * 8)
  }
  large.writeUInt32LE(LARGE_END_LOCATOR, 56)
  large.writeBigUInt64LE(BigInt(start + size), 64)
  large.writeUInt32LE(1, 72)
  return Buffer.concat([large, plain])
}

/** Zip archives only know the years 1980 to 2107, but phones can have wrong clocks. */
function zipTime(time: Date): number {
  const year = time.getUTCFullYear()
  if (!(year >= 1980)) return (1 << 21) | (1 << 16)
  if (year > 2107) return zipTime(new Date(Date.UTC(2107, 11, 31)))
  const day = ((year - 1980) << 9) | ((time.getUTCMonth() + 1) << 5) | time.getUTCDate()
  const clock =
    (time.getUTCHours() << 11) | (time.getUTCMinutes() << 5) | (time.getUTCSeconds() >> 1)
  return ((day << 16) | clock) >>> 0
}
