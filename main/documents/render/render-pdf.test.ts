import { pathToFileURL } from 'node:url';
import { extractText } from 'unpdf';
import { afterAll, expect, test } from 'vitest';
import { openBrowser, serveSite } from '../../preview/pages/site.fixture.ts';
import { renderPdf } from './render-pdf.ts';
import { wrapPrintHtml } from './wrap-print-html.ts';

const { windows, close } = await openBrowser();
afterAll(close);

const textOf = async (pdf: Uint8Array) => (await extractText(new Uint8Array(pdf), { mergePages: true })).text;

test.each([
  ['<p>a', /^<!doctype html><html><head>STYLE<title>T<\/title><\/head><body><p>a<\/body>/],
  ['<HTML lang="zh"><Head><style></style>', /^<HTML lang="zh"><Head>STYLE<style>/],
  ['<html><header>a', /^<html><head>STYLE<\/head><header>/],
])('the print style comes first in %s', (html, whole) => {
  expect(wrapPrintHtml(html, '<T&>').replace(/<meta.*?<\/style>/s, 'STYLE')).toMatch(whole);
});

test.each([
  [false, /MediaBox \[0 0 59\d\S* 84\d/],
  [true, /MediaBox \[0 0 84\d\S* 59\d/],
])('a long text is printed on A4, landscape: %s', async (landscape, paper) => {
  const pdf = await renderPdf(windows, `<!--${'x'.repeat(3_000_000)}--><p>the end`, { landscape });
  expect(Buffer.from(pdf).toString('latin1')).toMatch(paper);
  expect(await textOf(pdf)).toBe('the end');
});

test('a printed page runs no script, reaches no server or file, and stays where it is', async ({
  onTestFinished,
}) => {
  let asked = 0;
  const site = await serveSite({
    '/': (_, response) => {
      asked++;
      response.end('from the server');
    },
  });
  onTestFinished(site.close);
  const url = `${site.origin}/`;
  const html = `<meta http-equiv="refresh" content="0;url=${url}"><link rel="stylesheet" href="${url}">
    <p>own words</p><script>document.write('script')</script><img src="${url}" onerror="document.write('handler')">
    <iframe src="${url}"></iframe><iframe srcdoc="<script>document.write('inner')</script>"></iframe>
    <iframe src="${pathToFileURL('package.json')}"></iframe>`;
  expect(await textOf(await renderPdf(windows, html))).toBe('own words');
  expect(asked).toBe(0);
});
