import { expect, test } from 'vitest'
import { write } from './testNote'

// "|" is the caret. Two of them enclose selected text.
test.each([
  [
    'a typed code block doesn’t include the text below it',
    '|\nb',
    '```js<Enter>x<Enter>```<Enter>y',
    '```js\nx\n```\ny|\nb',
  ],
  ['code within a line gets no closing fence', '|\nb', '```x``` y', '```x``` y|\nb'],
  ['a typed closing fence isn’t indented', '|', '```<Enter>  x<Enter>```', '```\n  x\n```|'],
  ['a fence typed inside code ends it there', '```\nx\n|\ny\n```\nz', '```', '```\nx\n```|\ny\nz'],
  [
    'text typed directly after a closing fence goes on the next line',
    '|',
    '```<Enter>x<Enter>```yz',
    '```\nx\n```\nyz|',
  ],
  ['Backspace removes a fence that was just typed', '|\nb', '```<Backspace>', '|\nb'],
  [
    'Backspace deletes the last letter of the language of a code block',
    '|\nb',
    '```pyt<Backspace>',
    '```py|\n```\nb',
  ],
  ['three Enters leave code', '```\nx|\n```\nb', '<Enter><Enter><Enter>y', '```\nx\n```\ny|\nb'],
  [
    'three Enters leave indented code',
    '```\n  x|\n```\nb',
    '<Enter><Enter><Enter>y',
    '```\n  x\n```\ny|\nb',
  ],
  ['Backspace at the start of code turns it into text', '```\n|x\n```\nb', '<Backspace>', '|x\nb'],
  [
    'Backspace below code moves the caret into the code',
    '```\nx\n```\n|b',
    '<Backspace>',
    '```\nx|\n```\nb',
  ],
  ['Backspace removes an empty line below code', '```\nx\n```\n|', '<Backspace>', '```\nx|\n```'],
  [
    'deleting all lines of code leaves an empty one',
    '```\n|x\n|```\nb',
    '<Backspace>y',
    '```\ny|\n```\nb',
  ],
  ['Delete at the end of code changes nothing', '```\nx|\n```\nb', '<Delete>', '```\nx|\n```\nb'],
  [
    'a deletion that ends in code keeps the opening fence',
    'a|a\n```\nx|y\n```\nb',
    '<Backspace>',
    'a|\n```\ny\n```\nb',
  ],
  [
    'a deletion that begins in code keeps the closing fence',
    '```\nx|y\n```\n**b|c** d',
    '<Backspace>',
    '```\nx|\n```\n**c** d',
  ],
  [
    'typing over a selection that begins in code keeps the closing fence',
    '```\nx|y\n```\nb|c',
    'z',
    '```\nxz|\n```\nc',
  ],
  ['code is deleted with the text around it', 'a|a\n```\nx\n```\nb|b', '<Backspace>', 'a|b'],
  ['the code button turns code into text', 'a\n\n    x|\n\nb', '[style.monospace]', 'a\n\nx|\n\nb'],
  [
    'the code button leaves code on an empty line at its end',
    '```\nx\n|\n```',
    '[style.monospace]y',
    '```\nx\n```\ny|',
  ],
  ['the code button turns a list into code', '2. b|', '[style.monospace]', '```\n2. b|\n```'],
  [
    'the code button keeps all characters of code',
    '|if __name__ == "__main__":\n# load the data\nreturn "\\d \\"**"|',
    '[style.monospace]',
    '```\n|if __name__ == "__main__":\n# load the data\nreturn "\\d \\"**"|\n```',
  ],
  [
    'the code button removes the escapes that the editor has added',
    '|&#9;x\n\\=\n\\<p>\n\\# a\n1914\\. b\n\\_\\_name\\_\\_|',
    '[style.monospace]',
    '```\n|\tx\n=\n<p>\n# a\n1914. b\n__name__|\n```',
  ],
  [
    'the code button keeps links',
    '**a** [b](tel:1)|',
    '[style.monospace]',
    '```\n**a** [b](tel:1)|\n```',
  ],
  [
    'indented lines stop being code with the lines around them',
    '```\na\n\n    b|\n```',
    '[style.monospace]',
    'a\n\n&#32;   b|',
  ],
  ['Backspace removes the divider above', 'a\n\n---\n|b', '<Backspace>', 'a\n\n|b'],
  ['Delete removes the divider below', 'a\n|\n---\nb', '<Delete>', 'a\n|\nb'],
])('%s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})
