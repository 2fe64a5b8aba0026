import { createHash } from 'node:crypto';

interface Hosts {
  /** Besides the page's own: where the application sends calls to. */
  calls?: readonly string[];
  /** From where pictures, sounds and films may come. */
  media?: readonly string[];
}

/**
 * What a built page may load and run. Only the scripts that it holds itself may run inline: each is
 * allowed by its digest.
 */
export function contentPolicy(page: string, { calls = [], media = [] }: Hosts = {}): string {
  const scripts = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, text]) => `'sha256-${createHash('sha256').update(text!).digest('base64')}'`,
  );
  return [
    "default-src 'self'",
    ["script-src 'self'", ...scripts],
    ["connect-src 'self'", ...calls],
    // Dialogs and toasts add their own style elements.
    "style-src 'self' 'unsafe-inline'",
    ["img-src 'self' blob: data:", ...media],
    ["media-src 'self' blob:", ...media],
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
  ]
    .map((rule) => [rule].flat().join(' '))
    .join('; ');
}
