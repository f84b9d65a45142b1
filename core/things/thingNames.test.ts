import { expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { identityKeyAfterRename, isSameTaskName } from './identityKeys'
import { looksLikeProviderIdName, resolveThingName, websiteNameIsTheAddress } from './thingNames'

test('chooses the first candidate that is a name rather than an address', () => {
  const addresses = ['https://dune.example', 'www.dune.example', 'HTTP://dune.example']
  expect(resolveThingName([undefined, ' ', ...addresses, ' Dune ', 'Arrakis'])).toBe('Dune')
  expect(resolveThingName(addresses)).toBeNull()
})

test.each([
  ['', null],
  ['example.com/page', null],
  ['www.Example.com', undefined],
  ['localhost', 'http://www.localhost/'],
  ['intranet/Wiki/', 'http://intranet/wiki'],
])('treats the website name “%s” as a missing name', (name, address) => {
  expect(websiteNameIsTheAddress(name, address)).toBe(true)
  expect(websiteNameIsTheAddress('Example Site', address)).toBe(false)
})

test('recognizes names that contain a film id', () => {
  expect(looksLikeProviderIdName('Dune tt1160419')).toBe(true)
  for (const name of ['tt12345', 'tt1234567890', 'xtt1160419']) {
    expect(looksLikeProviderIdName(name)).toBe(false)
  }
})

test.each([
  ['Buy milk!', ' buy  MILK'],
  ['Caf\u00e9', 'Cafe\u0301'],
])('treats “%s” and “%s” as the same task', (a, b) => {
  expect(isSameTaskName(a, b)).toBe(true)
})

test.each([
  ['Buy milk', 'Buy silk'],
  ['かき', 'かぎ'],
  ['🎂', '🎉'],
  ['Buy 🎂', 'Buy 🎉'],
  ['Learn C++', 'Learn C#'],
])('treats “%s” and “%s” as different tasks', (a, b) => {
  expect(isSameTaskName(a, b)).toBe(false)
})

test('changes the key on rename only for things identified by name', () => {
  expect(identityKeyAfterRename({ currentKey: 'cafe', name: 'Café Ümit' })).toBe('cafe umit')
  for (const currentKey of [newId(), 'https://a.example/page?b=1']) {
    expect(identityKeyAfterRename({ currentKey, name: 'Café Ümit' })).toBe(currentKey)
  }
})
