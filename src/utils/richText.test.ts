/*
 * Compares what `cleanHtml` gives with the expected text character by character, so the order of
 * attributes counts too.
 */
import { expect, it } from 'vitest'
import { cleanHtml } from './richText'

// Removing `position` makes the browser write the style anew, hence the semicolon after `top:
// 0px`; a style without it keeps its text.
it.each([
  ['<p style="color: red; text-align: center">好</p>', '<p style="color: red; text-align: center">好</p>'],
  ['<div class="popup" id="app" style="position: fixed; top: 0px">好</div>', '<div style="top: 0px;">好</div>'],
  ['<img src="/a.png" onerror="alert(1)">', '<img src="/a.png" loading="lazy" alt="">'],
  ['<a href="https://example.com/">好</a>', '<a href="https://example.com/">好</a>'],
  ['<a href="javascript:alert(1)">好</a><a href="#/pages/mine/mine">好</a>', '<a>好</a><a>好</a>'],
  [
    '<img src="/a.png" usemap="#m"><map name="m"><area href="https://example.com/"></map>',
    '<img src="/a.png" usemap="#m" loading="lazy" alt="">',
  ],
  ['<style>body { display: none }</style><script>alert(1)</script><form><input>好</form>', '好'],
  [null, ''],
])('cleans %j', (html, clean) => expect(cleanHtml(html)).toBe(clean))
