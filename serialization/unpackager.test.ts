/*
 * Builds packaged pages and sites in memory and checks that unpacking gives back the project they
 * were made from. One small zipped project serves as the expected result for the page formats,
 * wrapped by an encoder that mirrors the decoder under test. Sites are zips made on the spot,
 * where the names of the entries that survive and the reported type are compared. The remaining
 * cases cover input without a project and a false length.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {uint8ArrayToBase64} from '../common/base64';
import {writeZip, ZipArchive, type Bytes, type FileToZip} from '../storage/zip-archive';
import {decodeBase85, unpackage} from './unpackager';

/**
 * Thirty-two hexadecimal digits, the shape of an asset name in an sb3 project. The capitals also
 * exercise the case-insensitive match.
 */
const ID = 'A'.repeat(32);
const encode = (text: string): Bytes => new TextEncoder().encode(text);
const zip = (files: Record<string, string | Uint8Array>): Promise<Bytes> =>
  writeZip(
    Object.entries(files).map(([name, data]): FileToZip => ({
      name,
      data: typeof data === 'string' ? encode(data) : data,
      compression: 'STORE'
    }))
  );
const uri = (bytes: Uint8Array): string => `data:application/octet-stream;base64,${uint8ArrayToBase64(bytes)}`;

/**
 * The reverse of the decoder: four bytes are read as a little-endian number and written as five
 * digits, lowest first. The bytes 1, 0, 0, 0 give the number 1 and so '+****', as '*' stands for 0
 * and '+' for 1. Missing bytes at the end are padded with zeros, which is why the length must
 * travel separately.
 */
function toBase85(bytes: Uint8Array, first = 42, replace: Record<string, string> = {'<': '(', '>': ')'}): string {
  const padded = new DataView(new ArrayBuffer(Math.ceil(bytes.length / 4) * 4));
  bytes.forEach((byte, i) => padded.setUint8(i, byte));
  let text = '';
  for (let at = 0; at < padded.byteLength; at += 4) {
    for (let value = padded.getUint32(at, true), i = 0; i < 5; i++, value = Math.floor(value / 85))
      text += String.fromCharCode(first + (value % 85));
  }
  // The substitutes lie just outside the 85 codes in use: 40 and 41 lie below an alphabet starting
  // at 42, and 126 above one starting at 41. A character without a substitute stays as it is.
  return text.replace(/[<>\\]/g, c => replace[c] ?? c);
}

let project: Bytes;
// Runs before the tests but after their table is built. The table therefore holds functions that
// make the pages, as project is still undefined when its rows are listed.
beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  project = await zip({'project.json': '{"targets":[]}'});
});

describe('packaged pages', () => {
  it.each<[string, () => string]>([
    [
      'chunks',
      () => {
        // The cut must be a multiple of four. Otherwise the first part would be padded, and its
        // padding would end up in the middle of the joined project.
        const cut = 4 * 10;
        const part = (bytes: Uint8Array): string =>
          `<script data="${toBase85(bytes)}">decodeChunk(${bytes.length})</script>\n`;
        return `<html>${part(project.subarray(0, cut))}${part(project.subarray(cut))}var project = 'data:,x';`;
      }
    ],
    [
      'project elements',
      () => {
        // Writes the length in letters, 'a' for 0 to 'j' for 9, so 120 becomes 'bca'.
        const digits = Array.from(String(project.length), d => String.fromCharCode(49 + d.charCodeAt(0)));
        const text = `${digits.join('')},${toBase85(project)}`;
        // The cut at 50 characters may fall inside a group of five, so the parts can be decoded
        // only after they are joined.
        return [text.slice(0, 50), text.slice(50)].map(part => `<script type="p4-project">${part}</script>`).join('');
      }
    ],
    [
      'a call with the older alphabet',
      () => `const result = base85decode("${project.length},${toBase85(project, 41, {'\\': '~'})}");`
    ],
    ['a fetched data URI', () => `const getProjectData = () => fetch("${uri(project)}")`],
    ['a variable', () => `var project = '${uri(project)}';`],
    ['an options object', () => `window.__PACKAGER__ = {\n    projectData: "${uri(project)}"`]
  ])('give back the project in %s', async (_name, page) => {
    const {type, data} = await unpackage(encode(page()));
    // The type follows from the "targets" key inside project.json, and the bytes must come back
    // unchanged.
    expect([type, Buffer.from(data).equals(project)]).toEqual(['sb3', true]);
  });

  it('rebuild a project from its parts', async () => {
    const json = uri(encode('{"targets":[]}'));
    const options = JSON.stringify({assets: {project: json, [`${ID}.svg`]: json}});
    const pages = [
      `<script>\nconst GENERATED = 1\nconst initOptions = ${options}\ninit(initOptions)\n</script>`,
      `var TYPE = 'json',\nPROJECT_JSON = "${json}",\nASSETS = {"${ID}.svg": "${json}"},`
    ];
    // Both pages must give the same two entries. The first one names its project 'project', so
    // this also checks the renaming to 'project.json'.
    for (const page of pages) {
      const {entries} = await ZipArchive.open((await unpackage(encode(page))).data);
      expect(entries.map(({name}) => name)).toEqual(['project.json', `${ID}.svg`]);
    }
  });

  it.each([
    ['<script src="script.js"></script>', /only the HTML file was provided/],
    ['<div class="sc-layers">', /saved the HTML after/],
    ['', /could not find project/]
  ])('without a project say why: %s', (page, message) => expect(unpackage(encode(page))).rejects.toThrow(message));
});

describe('packaged sites', () => {
  // 'notes.md' has no asset-like name and survives because the project text mentions it.
  // 'script.js' is not mentioned, and 'index.html' lies outside the folder of the project, so both
  // are dropped.
  it('keep what the project names, whatever its ending, and the repository', async () => {
    const site = await zip({
      'index.html': '',
      'assets/project.json': '{"targets":[],"customAssets":[{"md5ext":"notes.md"}]}',
      [`assets/${ID}.woff2`]: '',
      'assets/notes.md': '',
      'assets/.ovelt-git/HEAD': 'ref',
      'assets/script.js': ''
    });
    const {type, data} = await unpackage(new Blob([site]));
    expect([type, (await ZipArchive.open(data)).entries.map(({name}) => name)]).toEqual([
      'sb3',
      ['project.json', `${ID}.woff2`, 'notes.md', '.ovelt-git/HEAD']
    ]);
  });

  // Three routes to a type: numbered assets beside project.json, the "objName" key in a nested
  // zip, and a file called 'project' that does not start like a zip and so passes as sb.
  it('tell the kind from the assets or from the project inside', async () => {
    expect((await unpackage(await zip({'project.json': '{}', '1.png': '', '2.wav': ''}))).type).toBe('sb2');
    expect((await unpackage(await zip({'project.zip': await zip({'project.json': '{"objName":""}'})}))).type).toBe(
      'sb2'
    );
    expect((await unpackage(await zip({project: 'ScratchV02'}))).type).toBe('sb');
    await expect(unpackage(await zip({'index.html': ''}))).rejects.toThrow(
      'Input was a zip but we could not find a project.'
    );
  });
});

// Five characters follow the comma, far fewer than the declared length, so the decoder must refuse
// before it allocates a buffer of that size.
it('refuses a length that the text cannot hold', () =>
  expect(() => decodeBase85('999999999999,*****')).toThrow('its length is wrong'));
