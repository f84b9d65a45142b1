import { expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { identityKeyAfterRename, isSameTaskName } from './identityKeys'
import { looksLikeProviderIdName, resolveThingName, websiteNameIsTheAddress } from './thingNames'

test.each([
  [[undefined, ' ', 'https://dune.example', 'www.dune.example', ' Dune '], 'Dune'],
  [['HTTP://dune.example'], null],
])('from the candidates %j, chooses %j', (candidates, name) => {
  expect(resolveThingName(candidates)).toBe(name)
})

test.each([
  ['', null, true],
  ['example.com/page', null, true],
  ['www.Example.com', undefined, true],
  ['localhost', 'http://www.localhost/', true],
  ['intranet/Wiki/', 'http://intranet/wiki', true],
  ['Example Site', 'https://example.com', false],
])('the website name %j at %j is only the address: %s', (name, address, isAddress) => {
  expect(websiteNameIsTheAddress(name, address)).toBe(isAddress)
})

test.each([
  ['Dune tt1160419', true],
  ['tt12345', false],
  ['tt1234567890', false],
  ['xtt1160419', false],
])('%j contains a film id: %s', (name, holds) => {
  expect(looksLikeProviderIdName(name)).toBe(holds)
})

test.each([
  ['Buy milk!', ' buy  MILK', true],
  ['Buy milk', 'Buy silk', false],
  ['かき', 'かぎ', false],
  ['🎂', '🎉', false],
  ['Buy 🎂', 'Buy 🎉', false],
  ['Learn C++', 'Learn C#', false],
  ['Caf\u00e9', 'Cafe\u0301', true],
])('%j and %j are the same task: %s', (a, b, isSame) => {
  expect(isSameTaskName(a, b)).toBe(isSame)
})

test('changes the key on rename only for things identified by name', () => {
  expect(identityKeyAfterRename({ currentKey: 'cafe', name: 'Café Ümit' })).toBe('cafe umit')
  for (const currentKey of [newId(), 'https://a.example/page?b=1']) {
    expect(identityKeyAfterRename({ currentKey, name: 'Café Ümit' })).toBe(currentKey)
  }
})
