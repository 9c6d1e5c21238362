import {toWebUrl} from '../../platform/desktop-runtime';
import type {Headers} from './abstract-window';

const FRAME_ANCESTORS = /((?:;[\t\n\f\r ]*)?frame-ancestors[\t\n\f\r ]+)([^;,]+)/gi;

/** Response headers of a website as a project needs them that reads it and shows it in a frame. */
export function relaxHeaders(headers: Headers, readByProject: boolean, framingOrigin: string): Headers {
  const relaxed: Headers = readByProject ? [['access-control-allow-origin', '*']] : [];
  for (const [name, value] of headers) {
    const lower = name.toLowerCase();
    if (lower === 'x-frame-options' || (readByProject && lower === 'access-control-allow-origin')) continue;
    const isPolicy = lower === 'content-security-policy' || lower === 'content-security-policy-report-only';
    relaxed.push([name, isPolicy ? value.replace(FRAME_ANCESTORS, `$1$2 ${toWebUrl(framingOrigin)}`) : value]);
  }
  return relaxed;
}
