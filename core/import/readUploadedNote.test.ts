import { expect, test } from 'vitest'
import { noteHeaderText } from '../export/noteHeader'
import { processorTime } from '../values/testProcessorTime'
import { readUploadedNote } from './readUploadedNote'
import { toNoteMarkdown } from './toNoteMarkdown'

const now = '2026-03-02T10:00:00.000000Z'
const context = { now, zone: 'Pacific/Auckland' }
const then = '2024-05-01T08:30:00.120000Z'

const header = {
  createdAt: then,
  changedAt: then,
  link: 'https://a.example/1',
  isArchived: true,
  fendles: [['Travel', 'Rome/Lazio'], ['Food']],
  isTitled: true,
}

test.each([
  [
    'a heading that repeats the file name',
    { text: '# Rome\n\nPack', title: 'rome' },
    'Rome',
    'Pack',
  ],
  ['an underlined heading', { text: 'Rome\n====\n\nPack', title: 'rome' }, 'Rome', 'Pack'],
  [
    'an underlined heading in a text file',
    { text: 'Rome\n====\n\nPack', title: 'rome', isPlainText: true },
    'Rome',
    'Pack',
  ],
  [
    'the properties of a wiki above its heading',
    {
      text: 'Content-Type: text/x-wiki\nWiki-Format: 0.6\nCreation-Date: 2021-10-09\n\n== Day 1 ==\nPack',
      title: 'Day_1',
      isPlainText: true,
    },
    'Day 1',
    'Pack',
  ],
  [
    'the formatting of a wiki, in a file named after the day',
    {
      text: "Content-Type: text/x-wiki\nWiki-Format: 0.6\n\n====== Sat 09 Oct ======\n{{{code: lang=\"sh\" linenumbers=\"False\"\n== a ==\n```\n'''\n'''\n}}}\n===== Food =====\n}}}\n[*] //All// of https://a.example//b//\n{{./a b.png?width=9}}\n{{..\\c\\d.png}}\n'''\n//e//\n'''",
      title: '09',
      isPlainText: true,
    },
    'Sat 09 Oct',
    "````sh\n== a ==\n```\n'''\n'''\n````\n## Food\n}}}\n- [x] *All* of https://a.example//b//\n\n(Picture: a b.png)\n(Picture: d.png)\n```\n//e//\n```",
  ],
  [
    'a line from the header of a web page',
    { text: 'Content-Type: text/html\n\nSet this', isPlainText: true },
    null,
    'Content-Type: text/html\n\nSet this',
  ],
  [
    'tags with only spaces between them',
    { text: '---\ntags: #sea #sun\n---\nPack' },
    null,
    'Pack\n\n#sea #sun',
  ],
  [
    'paths with ids and parentheses, as in an exported database',
    {
      text: 'Guide: Ana (../A%200123456789abcdef0123456789abcde1/Ana%200123456789abcdef0123456789abcde1.md), Bo\n\n[Costs](A/Costs%200123456789abcdef0123456789abcde1.csv)\n\n[Day (1)](A/Day%20(1).md)',
    },
    null,
    'Guide: Ana, Bo\n\n(File: Costs.csv)\n\nDay (1)',
  ],
  ['a file name without umlauts', { text: '# Öl\n\nPack', title: 'oel' }, 'Öl', 'Pack'],
  ['a smaller heading', { text: '## Rome ##\n\nPack', title: 'rome' }, 'Rome', 'Pack'],
  [
    'a heading that differs from the file name',
    { text: '# Day 1\nPack', title: 'Rome' },
    'Rome',
    '# Day 1\nPack',
  ],
  ['a heading but no file name', { text: '\uFEFF# C#\r\nNew', title: null }, 'C#', 'New'],
  ['only a heading', { text: '# Call \\*Mum\\* #' }, 'Call *Mum*', ' '],
  [
    'a file name that isn’t the title in its properties',
    { text: '---\ntitle: "Sea: a history"\n---\nPack', title: '2. Ana on tides' },
    '2. Ana on tides',
    'Pack\n\ntitle: Sea: a history',
  ],
  [
    'a file name that is the path to its title',
    { text: '---\ntitle: Packing List\n---\nHat', title: 'My travel.italy.packing-list' },
    'Packing List',
    'Hat\n\nMy travel › italy › packing-list',
  ],
  [
    'an abbreviation in its file name',
    { text: '---\ntitle: Hill\n---\nHat', title: 'Mr. Hill' },
    'Mr. Hill',
    'Hat\n\ntitle: Hill',
  ],
  [
    'the number of a chapter in its file name',
    { text: '---\ntitle: Rome\n---\nHat', title: '1.rome' },
    'Rome',
    'Hat',
  ],
  ['a file name that looks like a path', { text: 'Pack', title: '../../x' }, '../../x', 'Pack'],
  ['a file name from a Mac', { text: 'Pack', title: 'Мои\u0306 дом' }, 'Мой дом', 'Pack'],
  [
    'characters that databases reject or searches don’t expect',
    { text: 'a\0b\ud800 Fuß\u00adball' },
    null,
    'ab\ufffd Fußball',
  ],
  [
    'the header of an exported note',
    { text: `${noteHeaderText(header)}# Rome\n\nPack\n` },
    'Rome',
    'Pack',
  ],
  [
    'the header of an exported note without a title',
    { text: `${noteHeaderText({ ...header, isTitled: false })}# Day 1\n\nPack`, title: 'Day 1' },
    null,
    '# Day 1\n\nPack',
  ],
  [
    'a file name that ends with an id',
    { text: '# Trip\n\nPack', title: 'Trip 0123456789abcdef0123456789abcde1' },
    'Trip',
    'Pack',
  ],
  [
    'a file name that is only a number',
    { text: 'Wash car', title: 'Untitled Note-33' },
    null,
    'Wash car',
  ],
  [
    'a file name that is only the time of the note',
    { text: '# Rome\n\nPack', title: '202110091830' },
    'Rome',
    'Pack',
  ],
  ['a note about its folder', { text: '# Rome\n\nPack', title: 'README' }, 'Rome', 'Pack'],
  [
    'a note about its folder without a heading',
    { text: 'Pack', title: 'index', folder: 'Travel/Rome' },
    'Rome',
    'Pack',
  ],
  ['a heading of a wiki', { text: '== Rome ==\nPack', title: 'rome' }, 'Rome', 'Pack'],
  [
    'a file name in which an outliner replaced characters',
    { text: '# Travel/Why Rome?\nPack', title: 'Travel___Why Rome%3F' },
    'Travel/Why Rome?',
    'Pack',
  ],
  [
    'a file name that lacks punctuation',
    { text: '# Day 1: Rome\n\nPack', title: 'Day 1 Rome 0123456789abcdef0123456789abcde1' },
    'Day 1: Rome',
    'Pack',
  ],
  [
    'a file name that was cut off',
    {
      text: '# All we want to see in Rome and by the wide sea\nPack',
      title: 'All we want to see in Rome and by the wide',
    },
    'All we want to see in Rome and by the wide sea',
    'Pack',
  ],
  [
    'a first line that repeats the file name',
    { text: 'Rome\n\nPack', title: 'Rome' },
    'Rome',
    'Pack',
  ],
  [
    'links such as [[Rome]]',
    { text: 'See [[../Travel/Rome]], [[Oslo|the north]], `[[a]]` ![[sun.png]]', title: 'Trips' },
    'Trips',
    'See Travel/Rome, the north, `[[a]]` (Picture: sun.png)',
  ],
  [
    'links whose text looks like the start of a list item',
    { text: '[[+ Home]] | [[Rome]]\n\n- [[1995]].\n- [ ] [[- Oslo]]', title: 'Trips' },
    'Trips',
    '\\+ Home | Rome\n\n- 1995\\.\n- [ ] \\- Oslo',
  ],
  [
    'links that may begin with their text',
    { text: 'See [[the city|travel.italy.rome]] and [[Node|Node.js]]', title: 'Trips' },
    'Trips',
    'See the city (travel.italy.rome) and Node.js',
  ],
  [
    'commands of a website in the addresses of links and pictures',
    {
      text: '[Rome]({{<relref "rome.md#" >}}) [Oslo]({% link oslo.md %}) ![Sea]({{ site.url }}/a/sea.png)\n{{< figure src="/a/b.png" caption="1: Sun" >}} `[a]({{ b }})`',
      title: 'Trips',
    },
    'Trips',
    'Rome Oslo (Picture: Sea)\n(Picture: 1: Sun) `[a]({{ b }})`',
  ],
  [
    'footnotes of an article, and a link whose name contains another',
    { text: 'a[[6]](https://a.example#6) b[[7]](#7) [[Trip to [[Rome]]]]', title: 'Trips' },
    'Trips',
    'a[\\[6\\]](https://a.example#6) b\\[7\\] Trip to Rome',
  ],
  [
    'double brackets in code',
    { text: 'if [[ $a == 1 || $b ]]; df[["a"]], [[:space:]]+', title: 'Code' },
    'Code',
    'if [[ $a == 1 || $b ]]; df[["a"]], [[:space:]]+',
  ],
  [
    'italic text that continues on the next line',
    { text: '*Row, row,  \nrow!* _The\nend._ 5 *a\nb*c\n*d\n1. e*\n\n_f\n\ng_' },
    null,
    '*Row, row,*\n*row!* _The_\n_end._ 5 *a\nb*c\n*d\n1. e*\n\n_f\n\ng_',
  ],
  [
    'typed asterisks',
    { text: 'Milk *fresh\nEggs*', isPlainText: true },
    null,
    'Milk *fresh\nEggs*',
  ],
  [
    'products in a formula, which look like links to files',
    { text: '$$dz = [3(3) - 2](0.05)$$, $[a](x/2)$ and [b](x/2)', title: 'Maths' },
    'Maths',
    '$$dz = [3(3) - 2](0.05)$$, $[a](x/2)$ and b',
  ],
  [
    'links to headings, paragraphs, pages of a blog and other sites',
    {
      text: '[Oslo](oslo.mdx) [[Rome#Food/Wine]] [[#Food#Wine]] [[a/Rome#^1f3a9c]] [[C#]] ^2c01be\n[[https://a.example/b#c]] [[https://a.example | guide]] ^ref-9357\nx ^rw227940',
      title: 'Trips',
    },
    'Trips',
    'Oslo Rome › Food/Wine Food › Wine a/Rome C#\nhttps://a.example/b#c [guide](<https://a.example>)\nx',
  ],
  [
    'lists with several spaces after the marker',
    { text: '-   Milk\n    -   Oat\n1.  [ ]  Pack\n> *  Hat\n\n-5  C', title: 'Trips' },
    'Trips',
    '- Milk\n    - Oat\n1. [ ] Pack\n> * Hat\n\n-5  C',
  ],
  [
    'properties as JSON',
    { text: '---\n{"title":"Rome","tags":["sea"],"public":true}\n---\nPack', title: 'rome' },
    'Rome',
    'Pack\n\n#sea\n\npublic: true',
  ],
  ['empty properties', { text: '---\n{}\n---\n\nPack', title: 'Trips' }, 'Trips', 'Pack'],
  [
    'a place after a date, although it begins like a weekday',
    { text: '---\ndate: 2021-10-09 Monaco\n---\nPack', title: 'Trips' },
    'Trips',
    'Pack\n\ndate: 2021-10-09 Monaco',
  ],
  ['a name without text', { text: '---\n---\n', title: 'Call Jo' }, 'Call Jo', ' '],
  [
    'coloured boxes',
    { text: '> [!tip]- Pack **light**\n> Socks\n\n- a\n  > [!NOTE]\n  > [!] Hat', title: 'Trips' },
    'Trips',
    '> Pack **light**\n> Socks\n\n- a\n  > Note\n  > [!] Hat',
  ],
  [
    'coloured boxes between colons',
    {
      text: ':::tip\nPack\n:::\n\n1. a\n   ::: warning Hot **tea**\n   Wait\n   :::',
      title: 'Trips',
    },
    'Trips',
    'Tip\nPack\n\n1. a\n   Hot **tea**\n   Wait',
  ],
  [
    'a code block that begins with the file name',
    { text: '```sql\nSELECT 1\n```\nCounts', title: 'SQL' },
    'SQL',
    '```sql\nSELECT 1\n```\nCounts',
  ],
  [
    'a table that begins with the file name',
    { text: '| Name |\n| --- |', title: 'Name' },
    'Name',
    '| Name |\n| --- |',
  ],
  [
    'a quote that begins with the file name',
    { text: '>Rome\n>Sea', title: 'Rome' },
    'Rome',
    '>Rome\n>Sea',
  ],
  [
    'code in lists and quotes',
    {
      text: '1.  Write\n    ```html\n    <ul>\n\n    <br>\n\n    </ul>\n    ```\n- ```\n      ```\n  <b>\n  ```\n> ```\n> [[a]] \\\n> ```\n> [[b]]\n>> ```\n>> > [[c]]\n\n[[d]]',
      title: 'Code',
    },
    'Code',
    '1. Write\n    ```html\n    <ul>\n\n    <br>\n\n    </ul>\n    ```\n- ```\n      ```\n  <b>\n  ```\n```\n[[a]] \\\n```\n> b\n```\n> [[c]]\n```\n\nd',
  ],
  [
    'a link that repeats the file name',
    { text: '[[Links]]\nHome', title: 'Links' },
    'Links',
    'Home',
  ],
  [
    'a ".textbundle" folder named after it',
    { text: 'Milk', title: 'text', folder: 'Food/To buy.textbundle' },
    'To buy',
    'Milk',
  ],
  ['a tag that repeats the file name', { text: '#sea\nSwim', title: 'Sea' }, 'Sea', '#sea\nSwim'],
  [
    'a list that begins with the file name',
    { text: '- Milk\n- Eggs', title: 'Milk' },
    'Milk',
    '- Milk\n- Eggs',
  ],
  [
    'a title property with two lines',
    { text: '---\ntitle: >-\n  All we want to see in Rome\n  and by the sea\n---\nPack' },
    'All we want to see in Rome and by the sea',
    'Pack',
  ],
  [
    'a comment among the properties',
    { text: '---\n# Monday\n☀ mood: good\n---\nPack', title: 'Rome' },
    'Rome',
    'Pack\n\n☀ mood: good\n\nMonday',
  ],
  [
    'only pictures and files',
    {
      text: '![[scan.png#center|300]]\n![[a/door #2.png|center|50%]]\n![[b.png|Key|left]]\n![](Files/Z%C3%A4hler.jpg)\n[Lease 2019.pdf](files/a.pdf)\n<img src="files/meter%201.jpg" width="300">\n![](https://a.example/b.png)',
      title: 'Flat',
    },
    'Flat',
    '(Picture: scan.png)\n(Picture: door #2.png)\n(Picture: Key)\n(Picture: Zähler.jpg)\n(File: Lease 2019.pdf)\n(Picture: meter 1.jpg)\n![](https://a.example/b.png)',
  ],
  [
    'files and pictures whose names aren’t in its text',
    {
      text: 'See [the lease](files/lease%202019.pdf), [us](us.html) and [Rome](Rome.md).\n[Plan](Plan.pdf)\n![300](plan.png) ![Sea|300x200](a.png)\n[a](https://a.example/b.pdf) ![1999](b.png)\n[Copy](x/a%20(1).pdf) ![300](c%20(2).png "Sea") ![#1|#dark](d.png)',
      title: 'Flat',
    },
    'Flat',
    'See the lease (File: lease 2019.pdf), us and Rome.\n(File: Plan.pdf)\n(Picture: plan.png) (Picture: Sea)\n[a](https://a.example/b.pdf) (Picture: 1999)\nCopy (File: a (1).pdf) (Picture: c (2).png) (Picture: #1)',
  ],
  [
    'HTML references that aren’t characters',
    { text: '&#0;&#xD83D; &#55357;&#56832; `a`', title: 'Rome&#xD83D;' },
    'Rome\ufffd',
    '\ufffd\ufffd 😀 `a`',
  ],
  [
    'a formula whose signs are HTML references',
    { text: 'Y\n&equals;\nC &minus; T\n&plus; I', title: 'GDP' },
    'GDP',
    'Y\n\\=\nC − T\n\\+ I',
  ],
  [
    'characters written as HTML references',
    {
      text: '# Smith &amp; Sons\n\n&nbsp;\n&nbsp;&nbsp;40&nbsp;&euro; &lt;b&gt; `&amp;`\n```\n&amp;\n```',
      title: 'Smith & Sons',
    },
    'Smith & Sons',
    '\u00a0\u00a040 € \\<b> `&amp;`\n```\n&amp;\n```',
  ],
  [
    'empty paragraphs',
    { text: 'a\n\n&nbsp;\n\n</br>\n\nb\n&nbsp;\nc', title: 'Letters' },
    'Letters',
    'a\n\nb\n\nc',
  ],
  [
    'pictures inside its text',
    {
      text: '![Sea][image1]![a](data:image/png;base64,iVB=) [b][image2]\n\n[image1]: <data:image/png;base64,iVB>\n\n[image2]: <https://a.example>',
      title: 'Rome',
    },
    'Rome',
    '(Picture: Sea)(Picture: a) [b](<https://a.example>)',
  ],
  [
    'a drawing inside its text',
    {
      text: "![](data:image/svg+xml,%3csvg width='9'%3e%3cpath transform='scale(2 3)'/%3e%3c/svg%3e)Sea",
      title: 'Rome',
    },
    'Rome',
    'Sea',
  ],
  [
    'pictures that are links to larger ones',
    { text: 'See [![Sea](./small/sea.jpg)](/large/sea.jpg)', title: 'Rome' },
    'Rome',
    'See (Picture: Sea)',
  ],
  [
    'links whose addresses are at its end',
    {
      text: 'See the [guide][1], [Map][], `a[0][1]` and [this][2].\n\n[1]: https://a.example/b "Guide"\n[map]: https://a.example/c\n[3]: https://c.example',
      title: 'Rome',
    },
    'Rome',
    'See the [guide](<https://a.example/b>), [Map](<https://a.example/c>), `a[0][1]` and [this][2].\n\n[3]: https://c.example',
  ],
  [
    'a picture that is a link, with both addresses at its end',
    {
      text: '[![Build][badge]][build]\n\n[badge]: https://a.example/b.svg\n[build]: https://a.example/c',
      title: 'Rome',
    },
    'Rome',
    '[![Build](<https://a.example/b.svg>)](<https://a.example/c>)',
  ],
  [
    'links to the pages of a wiki, and words that only look like them',
    {
      text: '[Sun](Sun) [the sea](By_the_sea) [Ana B](Ana B) [sic](as he wrote) a[i](max) [x](y)',
      title: 'Rome',
    },
    'Rome',
    'Sun the sea Ana B [sic](as he wrote) a[i](max) [x](y)',
  ],
  [
    'a generated list of the notes to which it links',
    {
      text: 'See [[rome]]\n\n[//begin]: # "For other programs"\n[Rome]: ../travel/rome "Rome"\n[рим]: %D1%80%D0%B8%D0%BC "Рим"\n[//end]: # "For other programs"\n[Ana]: yes "sure"',
      title: 'Trips',
    },
    'Trips',
    'See rome\n\n[Ana]: yes "sure"',
  ],
  [
    'settings of files, and a comment',
    {
      text: 'Pack\n[a.pdf](a.pdf)<!-- {"embed":"true"} -->\n![](b.png)<!-- {"width":9} -->\nGo <!-- now -->',
      title: 'Rome',
    },
    'Rome',
    'Pack\n(File: a.pdf)\n(Picture: b.png)\nGo <!-- now -->',
  ],
  [
    'a generated table of contents, and a comment',
    {
      text: 'Pack\n\n<!-- TOC -->\n\n- Sun\n\n<!-- /TOC -->\n\n<!-- now -->\n\n`<!-- /now -->`',
      title: 'Rome',
    },
    'Rome',
    'Pack\n\n- Sun\n\n<!-- now -->\n\n`<!-- /now -->`',
  ],
  [
    'line breaks written as backslashes',
    { text: 'See:\\\nSea\n\\\nC:\\a\\\nD:\\', title: 'Rome' },
    'Rome',
    'See:\nSea\n\nC:\\a\\\nD:\\',
  ],
  ['its title as an HTML heading', { text: '<h1>Rome</h1>\nPack', title: 'Rome' }, 'Rome', 'Pack'],
  [
    'text that our own export wrote as typed',
    { text: `${noteHeaderText(header)}# Rome\n\nWrite &amp;\\` },
    'Rome',
    'Write &amp;\\',
  ],
  [
    'plain text in which lines would change each other',
    { text: 'Ana\n-- \nAna Lopes\n[Tom]: yes', isPlainText: true, title: 'Mail' },
    'Mail',
    'Ana\n\n-- \nAna Lopes\n[Tom]: yes',
  ],
  [
    'plain text about HTML',
    { text: '<ul> and `<br>` are <b>tags</b>, &lt; is a sign', isPlainText: true, title: 'Web' },
    'Web',
    '\\<ul> and `<br>` are \\<b>tags\\</b>, &lt; is a sign',
  ],
  [
    'plain text with backslashes in paths, commands and formulas',
    { text: '\\\\nas\\$a\\b `\\*`\nrun \\\n$\\{1\\}$', isPlainText: true, title: 'Web' },
    'Web',
    '\\\\\\\\nas\\\\\\$a\\b `\\*`\nrun \\\n$\\{1\\}$',
  ],
  [
    'a heading underlined directly below text',
    { text: 'Set up.\nExamples\n--------\nRun it\nand wait.\n---', title: 'Rome' },
    'Rome',
    'Set up.\n\nExamples\n--------\nRun it\nand wait.\n---',
  ],
  [
    'tables with more cells in a row than in the header',
    { text: '| a | b |\n|---|---|\n| 1 | 2 |  |\n| 3 | 4 | 5\n| 6 |', title: 'Rome' },
    'Rome',
    '| a | b | |\n|---|---|---|\n| 1 | 2 |\n| 3 | 4 | 5|\n| 6 |',
  ],
  [
    'a "|" in the code of a table',
    { text: '| a | b |\n|---|---|\n| `1|2` | 3 |', title: 'Rome' },
    'Rome',
    '| a | b |\n|---|---|\n| `1\\|2` | 3 |',
  ],
  [
    'a link to a heading whose name contains code in brackets',
    { text: '[Keys: `[a]`](#keys-a)', title: 'Rome' },
    'Rome',
    'Keys: `[a]`',
  ],
  [
    'tables side by side in a table without borders',
    {
      text: '<table>\n<tr><td>\n\n| a |\n|---|\n| 1 |\n\n</td><td>\n\n| b |\n|---|\n\n</td></tr>\n</table>',
      title: 'Rome',
    },
    'Rome',
    '| a |\n|---|\n| 1 |\n\n| b |\n|---|',
  ],
  [
    'tags with attributes that have no value, but not words between "<" and ">"',
    {
      text: '<div class="big" markdown>\nSea\n</div>\n<details open>\nSun\n</details>\n<p or q>',
      title: 'Rome',
    },
    'Rome',
    'Sea\n\nSun\n\n<p or q>',
  ],
  [
    'links to headings with spaces, to pictures listed below, and to a mistyped address',
    {
      text: '[Sea](#By the sea), [Sun](!https://a.example/b/)\n![Beach][1]\n\n  [1]: ./sun.png "Sun"',
      title: 'Rome',
    },
    'Rome',
    'Sea, [Sun](!https://a.example/b/)\n(Picture: Beach)',
  ],
  [
    'properties without the id that a program made',
    { text: '---\nid: 2jopoqrwalfqiujjk2i24gm\nfrom: Ana\n---\nPack', title: 'Rome' },
    'Rome',
    'Pack\n\nfrom: Ana',
  ],
  [
    'links on two lines, and other lines that end in brackets or code',
    {
      text: '> See [the\n> sea](https://a.example), [my\n> list](/list)\n\n[a\nb] (c)\n`d`\n`e`',
      title: 'Rome',
    },
    'Rome',
    '> See [the sea](https://a.example), my list\n\n[a\nb] (c)\n`d`\n`e`',
  ],
  [
    'a first item without a marker, as in outliners',
    {
      text: '## Sea\n\t- Swim\n\t\t- Towel\n- Sun ![a](b.png){:height 3, :width 4}',
      title: 'Rome',
    },
    'Rome',
    '- ## Sea\n\t- Swim\n\t\t- Towel\n- Sun (Picture: a)',
  ],
  [
    'tasks marked by a word, as in outliners, or by brackets alone',
    { text: '- TODO Call Ana\n\t- DONE Pack\n- NOW OPEN\n- TODO\n[x] Tent' },
    null,
    '- [ ] Call Ana\n\t- [x] Pack\n- NOW OPEN\n- TODO\n- [x] Tent',
  ],
  [
    'tasks, highlights and the state of items, as outliners write them',
    {
      text: `- {{[[DONE]]}} ^^Pack^^ ^^
  collapsed:: true
  card-repeats:: 3
\t-
\t- id:: 64297a39-f7ff-4ff6-9670-c0ab2cfbf079
\t  [Map](((64297a39-f7ff-4ff6-9670-c0ab2cfbf079)))
\t  :LOGBOOK:
\t  CLOCK: [2021-10-09 Sat 10:43:11]--[2021-10-09 Sat 10:43:12] =>  00:00:01
\t  :END:
- collapsed:: maybe
-
\t- Hat
place:: a::b`,
    },
    null,
    '- [x] ==Pack== ^^\n\t- Map\n- collapsed: maybe\n-\n\t- Hat\nplace: a::b',
  ],
  [
    'formatting and pictures of a converted document',
    {
      text: '## Sea {#sea .a}\n\n[By\nboat]{.underline} [{a}]{.mark} {b}\n\n![Sun\n\nin May](media/b.png "c"){width="3in"\nheight="2in"}',
    },
    null,
    '## Sea\n\n++By boat++ =={a}== {b}\n\n(Picture: Sun in May)',
  ],
  [
    'the numbers of flashcards, and a comment',
    { text: 'Sea <!--ID: 1633762800-->\n<!--SR:!2021-10-09,3,250-->\n<!--TODO: Sun-->' },
    null,
    'Sea\n\n<!--TODO: Sun-->',
  ],
  [
    'bold text that begins or ends with a space',
    { text: '**Note: **buy **a** or ** b**, c ** d ** e, 2**3 and **f' },
    null,
    '**Note:** buy **a** or **b**, c ** d ** e, 2**3 and **f',
  ],
  [
    'links to files on a computer',
    { text: '- [Lease](file:///C:/a b/lease.pdf)\n- ![](file://a/sun.png)' },
    null,
    '- Lease (File: lease.pdf)\n- (Picture: sun.png)',
  ],
  [
    'links around a picture or heading, as in saved web pages',
    {
      text: 'a\n\n[\n\n![Sea](https://a.example/b)\n\n](https://a.example)\n\n[\n## Sun\n](https://a.example/c)',
    },
    null,
    'a\n\n[![Sea](https://a.example/b)](https://a.example)\n\n## [Sun](https://a.example/c)',
  ],
  [
    'an empty list item below text, which isn’t a heading',
    { text: '**Links**\n- \n\n- a\n-' },
    null,
    '**Links**\n\n- \n\n- a\n-',
  ],
  [
    'text directly below a table',
    { text: '> |a|b|\n> |-|-|\n> |1|2|\n> c\n\n|a|\n|-|\n|1|\nb\n`|c|`', title: 'Rome' },
    'Rome',
    '> |a|b|\n> |-|-|\n> |1|2|\n> \n> c\n\n|a|\n|-|\n|1|\n\nb\n`|c|`',
  ],
  [
    'a caption between the rows of a table, and text between two tables',
    { text: '| |\n|-|\nMay\n|a|\n|1|\nb\n|c|\n|-|', title: 'Rome' },
    'Rome',
    '| |\n|-|\nMay\n|a|\n|1|\n\nb\n|c|\n|-|',
  ],
  [
    'plus signs in a name between Chinese words',
    { text: '在C++中，C++的 a.cn/C++中 ++海++', title: '笔记' },
    '笔记',
    '在C\\+\\+中，C\\+\\+的 a.cn/C++中 ++海++',
  ],
  ['a heading above dashes', { text: 'Ana\n---\nLopes', title: 'Mail' }, 'Mail', 'Ana\n---\nLopes'],
  [
    '"---" around ordinary text',
    { text: '---\nPack\n---\nGo', title: 'Rome' },
    'Rome',
    '---\nPack\n---\nGo',
  ],
])('reads the title and text of a note with %s', (_what, note, title, content) => {
  expect(readUploadedNote(note, context)).toMatchObject({ title, content })
})

test.each([
  ['[HTTP](https://a.example/http)', 'https://a.example/http', 'Read'],
  ['About [HTTP](<https://a.example/a(1)> "HTTP")', 'https://a.example/a(1)', 'Read'],
  ['[HTTP](./HTTP.md)', null, 'Read'],
  ['[HTTP](mailto:ann@a.example)', null, '# [HTTP](mailto:ann@a.example)\nRead'],
  [
    '[HTTP](https://a.example) [TLS](https://b.example)',
    null,
    '# [HTTP](https://a.example) [TLS](https://b.example)\nRead',
  ],
  ['![HTTP](https://a.example/b.png)', null, '# ![HTTP](https://a.example/b.png)\nRead'],
])('keeps the addresses in the heading “%s”', (heading, link, content) => {
  const note = readUploadedNote({ text: `# ${heading}\nRead` }, context)
  expect(note).toMatchObject({ title: expect.stringContaining('HTTP'), link, content })
})

test.each([
  ['an empty file', { text: ' \n\n', title: 'Untitled 2' }],
  ['only the header of an exported note', { text: noteHeaderText(header) }],
])('%s isn’t a note', (_what, note) => {
  expect(readUploadedNote(note, context)).toBeNull()
})

test('restores the dates, fendles and link of an exported note, and keeps it archived', () => {
  const text = `${noteHeaderText(header)}Pack`
  const { isTitled: _, ...rest } = header
  expect(readUploadedNote({ text, folder: 'Elsewhere' }, context)).toMatchObject(rest)
})

test('restores an exported note even if another editor reformatted its header', () => {
  const text =
    '---\ncreated: 2024-05-01T08:30:00\nfendles: ["Travel/Rome", Food]\n---\n\n# Sun\n\nPack'
  expect(readUploadedNote({ text, title: 'Sun (2)' }, context)).toMatchObject({
    title: 'Sun',
    createdAt: '2024-05-01T08:30:00.000000Z',
    fendles: [['Travel', 'Rome'], ['Food']],
  })
})

test('imports known properties from other editors, and adds the others to the end of the text', () => {
  const text = `---
title: "Ana: a friend"
createdAt: 2021-10-09, 9:00
changed: 2022-01-02T13:00:00+01:00
tags:
  - friend
  - [born, may]
latitude: 15.84969530
phone: 555
done?: no
"met:": 2020
---

Likes cake.`
  expect(
    readUploadedNote(
      { text, title: 'ana', folder: 'People 0123456789abcdef0123456789abcde1' },
      context,
    ),
  ).toMatchObject({
    title: 'Ana: a friend',
    content: 'Likes cake.\n\n#friend #born #may\n\nphone: 555\n\ndone?: no\n\nmet: 2020',
    createdAt: '2021-10-08T20:00:00.000000Z',
    changedAt: '2022-01-02T12:00:00.000000Z',
    fendles: [['People']],
  })
})

test('imports only the words of a drawing that is stored as a note', () => {
  const drawing = (words: string) => ({
    text: `---
excalidraw-plugin: parsed
tags: [sea]
---
==⚠  Switch to another view ⚠==

# Excalidraw Data
## Text Elements
${words}%%
## Drawing
\`\`\`json
{"type": "arrow"}
\`\`\`
%%`,
    title: 'Plan',
  })
  expect(readUploadedNote(drawing('Low tide ^tHvM9e6r\n\n'), context)?.content).toBe(
    'Low tide\n\n#sea',
  )
  expect(readUploadedNote(drawing(''), context)).toBeNull()
})

test('imports the properties of blogs that write them between lines of "+++"', () => {
  const text = `+++
title = "Sea"
date = 2021-10-09T09:00:00+02:00
draft = false

[[resources]]
src = "sea.png"

[taxonomies]
tags = [
  "sun",
  "low tide",
]
+++
Go`
  expect(readUploadedNote({ text, title: 'sea' }, context)).toMatchObject({
    title: 'Sea',
    content: 'Go\n\ndraft: false\n\nsrc: sea.png\n\n#sun #low-tide',
    createdAt: '2021-10-09T07:00:00.000000Z',
  })
})

test('if tags or a different title were added to the header of an exported note, they go to the end of its text', () => {
  const edited = (lines: string) =>
    `${noteHeaderText(header)}# Rome\n\nPack`.replace('---\n', `---\n${lines}\n`)
  const contentWith = (lines: string) => readUploadedNote({ text: edited(lines) }, context)?.content
  expect(contentWith('aliases: []\nmodified: 2025-01-01\ntitle: Rome')).toBe('Pack')
  expect(contentWith('tags:\n  - sea\ntitle: Roma')).toBe('Pack\n\ntitle: Roma\n\n#sea')
})

test.each([
  // A date without a time becomes noon.
  ['title', { title: '2021_10_09' }, '2021-10-08T23:00:00.000000Z'],
  ['title, before other words', { title: '2021-10-09-rome' }, '2021-10-08T23:00:00.000000Z'],
  ['text', { title: 'Rome' }, '2021-10-08T20:00:00.000000Z'],
  [
    'text, with the name of a time zone',
    { text: 'Created: October 9, 2021 9:00 AM (GMT)' },
    '2021-10-08T20:00:00.000000Z',
  ],
  ['title, with dots', { title: '9.10.2021 Rome' }, '2021-10-08T23:00:00.000000Z'],
  ['title, in words', { title: 'October 9th, 2021' }, '2021-10-08T23:00:00.000000Z'],
  [
    'title, with the weekday at the end',
    { title: 'October 9th, 2021, Saturday' },
    '2021-10-08T23:00:00.000000Z',
  ],
  ['title, with the time', { title: '20211009090059' }, '2021-10-08T20:00:00.000000Z'],
  [
    'properties, with dots',
    { text: '---\ndate created: 09.10.2021 9:00\n---\nPack' },
    '2021-10-08T20:00:00.000000Z',
  ],
  [
    'properties, in words',
    { text: '---\ncreated: Saturday, October 9th 2021, 9:00:00 am\n---\nPack' },
    '2021-10-08T20:00:00.000000Z',
  ],
  [
    'properties, with the weekday before the time',
    { text: '---\ndate: [2021-10-09 Sat 9:00]\n---\nPack' },
    '2021-10-08T20:00:00.000000Z',
  ],
  [
    'properties, with slashes',
    { text: '---\ndate: 2021/10/09\n---\nPack' },
    '2021-10-08T23:00:00.000000Z',
  ],
  [
    'properties, in milliseconds',
    { text: '---\ncreated: 1633762800000\n---\nPack' },
    '2021-10-09T07:00:00.000000Z',
  ],
])(
  'finds the creation date in a note’s %s, in the person’s time zone',
  (_where, note, createdAt) => {
    const text = '# Rome\n\nTags: food\nCreated: October 9, 2021 9:00 AM\n\nPack'
    expect(readUploadedNote({ text, ...note }, context)?.createdAt).toBe(createdAt)
  },
)

test('reads in a note’s text when it was last edited, because an exported file has the date of the export', () => {
  const text = '# Rome\n\nTags: food\nLast edited time: October 9, 2021 9:00 AM\n\nPack'
  expect(readUploadedNote({ text, changedAt: then }, context)?.changedAt).toBe(
    '2021-10-08T20:00:00.000000Z',
  )
})

test('ignores the link in a header if it isn’t a web address', () => {
  const text = `${noteHeaderText({ ...header, link: 'javascript:alert(1)' })}Pack`
  expect(readUploadedNote({ text }, context)).toMatchObject({ content: 'Pack', link: null })
})

test.each([
  ['dots and empty names are ignored', '../Travel//Rome/.', [['Travel', 'Rome']]],
  ['the top folder isn’t a fendle', '/', []],
  ['at most 50 levels are kept', 'a/'.repeat(100_000), [Array(50).fill('a')]],
])('turns folders into fendles: %s', (_what, folder, fendles) => {
  expect(readUploadedNote({ text: 'Pack', folder }, context)?.fendles).toEqual(fendles)
})

test.each([
  [
    'both dates',
    { createdAt: '2024-05-01T10:30:00.12+02:00', changedAt: '2025-01-01T00:00:00Z' },
    then,
  ],
  ['only the date of its last change', { changedAt: '2024-05-01T08:30:00.120Z' }, then],
  ['no dates', {}, now],
  ['a date in the future', { createdAt: '2026-03-03T10:00:00Z' }, now],
])('chooses the creation time of a note with %s', (_what, dates, createdAt) => {
  expect(readUploadedNote({ text: 'Pack', ...dates }, context)?.createdAt).toBe(createdAt)
})

test.each([
  ['line breaks written as two spaces', 'Sun  \nSea', 'Sun\nSea'],
  [
    'underlined and highlighted text',
    'A <u>red</u> <mark>**flag**</mark>',
    'A ++red++ ==**flag**==',
  ],
  ['a coloured highlight', 'a <mark class="pink">flag</mark>', 'a =={pink}flag=='],
  ['an unclosed tag, and tags in code', 'a <u>b `<mark>c</mark>`', 'a <u>b `<mark>c</mark>`'],
  ['escaped tags', 'a \\<u>b\\</u>', null],
  [
    'line breaks written as tags',
    'Smith<br>Mill Road</br>\n<br/>\nOslo',
    'Smith\nMill Road\n\nOslo',
  ],
  [
    'line breaks in lists, quotes and tables',
    '- [ ] a<br>b\n> c<br>d\n\n| e<BR />f |',
    '- [ ] a b\n> c\n> d\n\n| e<br>f |',
  ],
  [
    'HTML formatting',
    '<div>Dear <b>Mr Hill </b><i style="color: red">or</i> <span class="a">10<sup>6</sup></span>',
    'Dear **Mr Hill** *or* 10⁶',
  ],
  [
    'formatting, subscript and links in superscript',
    'Ae<sup>-E<sub>a</sub>/RT</sup>, p16<sup><em>INK4A</em></sup>, so it is<sup><a href="#n1">1</a></sup>',
    'Ae^(-Ea/RT), p16^(*INK4A*), so it is^(1)',
  ],
  ['HTML blocks', '<div>\n    <p>a</p><p>b</p>\n</div>', 'a\nb\n'],
  ['centred text', '<center>\n\na\n\n</center>\n<center>b</center>', 'a\n\nb'],
  [
    'HTML headings, lists and rules',
    '<div><h1>Trip</h1></div>\n<ul class="a">\n<li>Socks</li>\n<li><b>Map</b></li></ul>\n<hr>\nOslo',
    '# Trip\n\n- Socks\n- **Map**\n\n***\nOslo',
  ],
  [
    'an HTML table',
    'Costs:\n<div><table class="a"><caption>May</caption><thead><tr><th><h3>Room</h3></th></tr></thead><tr>\n<td>1|2</td><td><p>40 €</p><ul><li>a</li><li>b</li></ul></td></tr></table></div>',
    'Costs:\n\n| May |  |\n| --- | --- |\n| Room |  |\n| 1\\|2 | 40 €<br>- a<br>- b |\n\n',
  ],
  [
    'an HTML table with merged cells',
    '<table><tr><th ROWSPAN=2>Drug<th colspan="2">Dose<th>Route</tr><tr><td>Day</td><td>Night</td></tr></table>',
    '| Drug | Dose |  | Route |\n| --- | --- | --- | --- |\n|  | Day | Night |  |\n\n',
  ],
  [
    'bold text that continues on the next line',
    '**Sun  \nSea**, `f(**a)`\n`f(**b)` and 2**3\n2**4\n**`a`**: sun\n(**`b`**)\n- **Tea\n  Rum**',
    '**Sun**\n**Sea**, `f(**a)`\n`f(**b)` and 2**3\n2**4\n**`a`**: sun\n(**`b`**)\n- **Tea**\n  **Rum**',
  ],
  ['lines with only a picture', 'Sun\n\n![](a.jpg)\n\n![](b.jpg)\n\nSea', 'Sun\n\nSea'],
  [
    'HTML links and pictures',
    '<a id="x"></a><a href="https://a.example/b_(c)">d</a> <img src="e.png" alt="e.png" width="9">',
    '[d](https://a.example/b_%28c%29) (Picture: e.png)',
  ],
  [
    'a picture inside a link, on several lines',
    'Read\n<a href="https://a.example">\n  <img src="https://a.example/b.png" alt="Guide">\n</a>\nnow',
    'Read\n[![Guide](https://a.example/b.png)](https://a.example)\nnow',
  ],
  [
    'formatting on several lines',
    "Trip\n<span\n  class='a'\n  data-img = 'https://a.example'>\n\t  Oslo\n</span>\n<span>by\nboat</span>",
    'Trip\nOslo\nby\nboat',
  ],
  [
    'videos and other pages inside it',
    '<video controls>\n<source src="https://a.example/b.mp4">\n</video>\n\n<iframe title="Map" src="//a.example/c" allowfullscreen></iframe>',
    'https://a.example/b.mp4\n\n[Map](https://a.example/c)',
  ],
  [
    'a picture in several sizes',
    '<picture>\n<source srcset="https://a.example/dark.png">\n<img src="https://a.example/b.png">\n</picture>',
    '![](https://a.example/b.png)',
  ],
  [
    'an HTML list with numbers',
    '<ol>\n<li>Mix</li>\n<li>Bake\nit</li></ol>\n',
    '\n1. Mix\n2. Bake it\n\n',
  ],
  [
    'HTML checkboxes',
    '<input type="checkbox" checked> Socks\n<ul><li><input type="checkbox">Map</li>\n<li class="a">\n  <input type="checkbox" id="b">\n  <label for="b">Hat</label>\n</li></ul>',
    '- [x] Socks\n- [ ] Map\n- [ ] Hat\n\n',
  ],
  ['explained words', '<dl><dt>Roux</dt><dd>Butter and flour</dd></dl>', 'Roux\nButter and flour'],
  [
    'a sentence about videos',
    'Use <video> and </video> here, or `<audio src="https://a.example"></audio>`.',
    null,
  ],
  ['a sentence about tables', 'Use <table> and </table>.', null],
  ['tags that may be ordinary text', 'Put <div> or <b> here if a<b and c>d, <script>', null],
  ['escaped asterisks', '2\\*3, `2\\*3` and a\\*b\\*', '2*3, `2\\*3` and a\\*b\\*'],
  ['code', '```\n<u>a</u>  \n[b](c.md)\n```\n<u>d</u>', '```\n<u>a</u>  \n[b](c.md)\n```\n++d++'],
  ['a link to another note', 'See [Rome](../Travel/Rome%20%282%29.md).', 'See Rome.'],
  [
    'a picture',
    '![Us at sea](a.jpg) ![a.jpg](<files/a b.jpg>)',
    '(Picture: Us at sea) (Picture: a.jpg)',
  ],
  [
    'a file on its own line',
    'Pack\n\n[a \\[b\\].pdf](a%20%5Bb%5D.pdf)',
    'Pack\n\n(File: a \\[b\\].pdf)',
  ],
  [
    'links whose names only look like file names',
    '[Node.js](Node.js.md)\n[May 12.05](a.pdf)',
    'Node.js\nMay 12.05',
  ],
  ['a file within a sentence', 'See [a.pdf](a.pdf).', 'See a.pdf.'],
  ['web and email addresses', '[a](<https://a.com>) [b](mailto:b@b.example)', null],
  ['a web address without "https://"', '[example.com](example.com)', null],
  ['a page on a site without "https://"', '[us](example.co.uk/us.html)', null],
  [
    'links to local files',
    '[a](files/Makefile) [b](./b) [c](www.c.example/d.e) [d](d.md#e) [f](http//f.example/g)',
    'a b [c](www.c.example/d.e) d [f](http//f.example/g)',
  ],
  ['brackets that aren’t links', 'f[1](2) \\[a](b.md)', null],
])('imports text with %s', (_what, text, converted) => {
  expect(toNoteMarkdown(text)).toBe(converted ?? text)
})

test('converts a book with chapters', () => {
  const text = `# Sea\n\n-   Tides\n\n${'Salt\n'.repeat(12_000)}`.repeat(8)
  const content = readUploadedNote({ text }, context)?.content
  expect(content?.match(/^- Tides$/gm)).toHaveLength(8)
})

test.each([
  ['`'],
  ['['],
  ['[\\['],
  ['[a](b'],
  ['<u>'],
  ['</u>'],
  [' '],
  ['[['],
  ['![[a|'],
  ['![a](<'],
  ['~~~\n'],
  ['\\['],
  ['<b a='],
  ['<p a="b" '],
  ['<div> '],
  ['<br '],
  ['&nbsp;'],
  ['\n\n&nbsp;'],
  ['<table '],
  ['<table><tr><td>'],
  ['<li>'],
  ['<a b>\n'],
  ['<a b>\n</a'],
  ['<video a>'],
  ['<ol><li>'],
  ['<input '],
  ['<li> '],
  ['**a\n'],
  ['**a '],
  [' *a\n'],
  ['<!-- {'],
  ['<!-- /a -->\n'],
  ['\\.\\'],
  ['![a][b'],
  ['[a\n'],
  ['\n[a]: <data:image/'],
  ['|'],
  ['a++'],
  ['^^a'],
  ['[a]{.'],
])('quickly reads a text that repeats %j up to a million times', (repeated) => {
  // Texts of more than 300,000 characters without headings aren't converted.
  for (const times of [1e6, 299_000 / repeated.length]) {
    const text = `${repeated.repeat(times)}x`
    expect(processorTime(() => readUploadedNote({ text }, context))).toBeLessThan(1000)
  }
  // Longer plain texts are read in parts.
  const text = repeated.repeat(49_000 / repeated.length)
  const note = { text, isPlainText: true }
  expect(processorTime(() => readUploadedNote(note, context))).toBeLessThan(1000)
})
