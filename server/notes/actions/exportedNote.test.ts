import { expect, test } from 'vitest'
import { exportedNote } from './exportedNote'
import { fileName, uniqueNames } from './fileNames'

const picture = { id: 'p1', name: 'Beach (1).jpg', path: 'files/Beach (1).jpg', isPicture: true }
const file = { id: 'f1', name: 'a [b].pdf', path: 'files/a [b].pdf', isPicture: false }

test.each([
  ['a title', { title: '1. Trip *to* Rome', content: 'Pack' }, '# 1. Trip \\*to\\* Rome\n\nPack\n'],
  ['no title', { title: null, content: '- [ ] Pack\n- [x] Book' }, '- [ ] Pack\n- [x] Book\n'],
  [
    'underlining and highlights',
    { title: null, content: '++Pack++ the =={green}**blue** bag==, not C++17 and C++20' },
    '<u>Pack</u> the <mark class="green">**blue** bag</mark>, not C++17 and C++20\n',
  ],
  [
    'dates at the start of lines',
    { title: null, content: '10. May Rome\n12. May Oslo' },
    '10. May Rome\n12. May Oslo\n',
  ],
  [
    'HTML tags',
    { title: null, content: '<script>alert(1)</script> in [Rome](fendles://note/n1), `<b>`' },
    '\\<script>alert(1)\\</script> in Rome, `<b>`\n',
  ],
  [
    'HTML tags in the code of a list item',
    { title: null, content: '- <b>\n  ```\n  `<b>`<b>`\n  ```\n  <b>' },
    '- \\<b>\n  ```\n  `<b>`<b>`\n  ```\n  \\<b>\n',
  ],
  [
    'line breaks',
    { title: null, content: '- Sand\n\nSun \nSea \n\n> One\n> Two\n>\n> Three\n\n```\na\nb\n```' },
    '- Sand\n\nSun  \nSea\n\n> One  \n> Two\n>\n> Three\n\n```\na\nb\n```\n',
  ],
  [
    'indented lines',
    { title: 'Team', content: 'Ada\n\tInfra\n\t\tOn call\n\n  Leo\n- Sales\n\n Mia' },
    '# Team\n\nAda  \n\tInfra  \n\t\tOn call\n\n  Leo\n- Sales\n\nMia\n',
  ],
  [
    'indented lines below a quote and below a line without words',
    { title: null, content: '> Ada\n\n  Leo\n&#32;\n\tMia' },
    '> Ada\n\n  Leo\n\nMia\n',
  ],
  [
    'a footnote that is an address',
    { title: null, content: 'Sun[^1]\n\n[^1]: https://a.example' },
    'Sun[^1]\n\n[^1]: https://a.example\n',
  ],
  [
    'stars that aren’t formatting',
    { title: null, content: '2*3 or 4*5, *not* `2*3`' },
    '2\\*3 or 4\\*5, *not* `2*3`\n',
  ],
  [
    'formulas',
    { title: null, content: '$x^*$ is 2*3\n$$A =\n1 & 2 \\\\\n3 & 4$$' },
    '$x^*$ is 2\\*3  \n$$A =\n1 & 2 \\\\\n3 & 4$$\n',
  ],
  [
    'a backslash that other editors would hide',
    { title: null, content: 'find {} \\;' },
    'find {} \\\\;\n',
  ],
  [
    'text right below a list',
    { title: null, content: '- 2*3*4\n- ==Sea==\nBring a ++hat++' },
    '- 2\\*3\\*4  \n- <mark>Sea</mark>  \nBring a <u>hat</u>\n',
  ],
  [
    'code in a list',
    { title: null, content: '- Build\n  it:\n  ```\n  make \\\n    all\n  ```' },
    '- Build\n  it:\n  ```\n  make \\\n    all\n  ```\n',
  ],
  [
    'links to notes and to the web',
    { title: null, content: '- See [Rome](fendles://note/n1) and [a map](https://map.example)' },
    '- See Rome and [a map](https://map.example)\n',
  ],
  [
    'links to notes, only one of which is exported too',
    {
      title: null,
      content:
        'See [Rome](fendles://note/n1), [Oslo](fendles://note/n2)\n\n<b>[Rome](fendles://note/n1)',
      notes: { n1: '../A (b).md' },
    },
    'See [Rome](../A%20%28b%29.md), Oslo\n\n\\<b>[Rome](../A%20%28b%29.md)\n',
  ],
  [
    'a picture in the text and a file beside it',
    { title: null, content: 'Sun\n\n![Us](fendles://attachment/p1)', files: [picture, file] },
    'Sun\n\n![Us](files/Beach%20%281%29.jpg)\n\n[a \\[b\\].pdf](files/a%20%5Bb%5D.pdf)\n',
  ],
])('exports a note with %s', (_what, note, text) => {
  expect(exportedNote({ files: [], notes: {}, ...note })).toBe(text)
})

test.each([
  ['a path', '../../etc/passwd', 'etc passwd'],
  ['characters that aren’t allowed', 'Bill 3/4: "new"\n.pdf', 'Bill 3 4 new.pdf'],
  ['text from right to left that hides the ending', 'me\u202Egnp.exe', 'me gnp.exe'],
  ['nothing but dots', '...', 'File'],
  ['a name that Windows reserves', 'Con', '_Con'],
  ['a reserved name with extensions', 'aux.c.md', '_aux.c.md'],
  ['a name that only begins like a reserved one', 'Cons', 'Cons'],
  ['a long name', `${'ä'.repeat(300)}.jpeg`, `${'ä'.repeat(100)}.jpeg`],
  ['a long name in Chinese', `${'山'.repeat(300)}.jpeg`, `${'山'.repeat(66)}.jpeg`],
])('makes a valid file name from %s', (_what, name, stored) => {
  expect(fileName(name)).toBe(stored)
})

test('gives files with the same name different names', () => {
  const names = ['a.jpg', 'A.jpg', 'b', 'a.jpg', 'a 2.jpg', 'Dr. No', 'Dr. No']
  expect(uniqueNames(names)).toEqual([
    'a.jpg',
    'A 2.jpg',
    'b',
    'a 3.jpg',
    'a 2 2.jpg',
    'Dr. No',
    'Dr. No 2',
  ])
})
