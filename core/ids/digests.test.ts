import { expect, test } from 'vitest'
import { bytesToHex, sha1, sha256Hex, utf8Bytes } from './digests'
import { machineTextHash } from './machineTextHash'

test('computes digests of UTF-8 bytes', () => {
  expect(sha256Hex('é')).toBe('4a99557e4033c3539de2eb65472017cad5f9557f7a0625a09f1c3f6e2ba69c4c')
  expect(bytesToHex(sha1(utf8Bytes('abc')))).toBe('a9993e364706816aba3e25717850c26c9cd0d89d')
  expect(bytesToHex(utf8Bytes('a\ud800'))).toBe('61efbfbd')
})

test('hashes of machine-written text ignore the kind and amount of whitespace between words', () => {
  const hash = machineTextHash('Buy milk today')
  expect(machineTextHash('\n Buy  milk\u00a0today\r\n')).toBe(hash)
  expect(machineTextHash('Buy milk to day')).not.toBe(hash)
})
