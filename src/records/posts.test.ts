/*
 * Pins what `plainText` makes of markup, entities and typed text, and that huge input stays quick.
 */
import { expect, it } from 'vitest'
import { plainText } from './posts'

it.each([
  ['<h3>开镰</h3><p>稻&nbsp;米 &lt;新&gt; &amp; 面<br>香</p>\n', '开镰 稻米 <新> & 面 香'],
  ['<p>写作 &amp;lt;b&amp;gt;</p>', '写作 &lt;b&gt;'],
  ['3 < 5 &amp; 真的&#33;\n第二行 ?a=1&copy=2', '3 < 5 & 真的!\n第二行 ?a=1&copy=2'],
])('reads %s as %s', (text, plain) => expect(plainText(text)).toBe(plain))

it.each([
  ['tags that never end', '<br ', /^新米 <br <br/],
  ['signs written as entities', '&lt;', /^新米 <</],
])('reads a long text full of %s at once', (_, part, plain) => {
  // Either part has four characters, so 600,000 in all: work growing with the square of the length
  // would overrun the limit.
  const text = `<p>新米</p>${part.repeat(150_000)}`
  const began = performance.now()
  expect(plainText(text)).toMatch(plain)
  expect(performance.now() - began).toBeLessThan(500)
})
