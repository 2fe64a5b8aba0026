import type { Plugin } from 'vite';
import { isSecretKey, readBackendConfig } from '../src/app/session/backendConfig.ts';
import { errorCode } from '../src/core/data/errors.ts';
import { hostedSettings } from './build-settings.ts';

const needed = [
  'SUPABASE_URL',
  'SUPABASE_PROJECT_REF',
  'SUPABASE_PROJECT_DOMAIN',
  'SUPABASE_PUBLISHABLE_KEY',
];

const isAddress = (form: RegExp) => (value: string) => form.test(value) && URL.canParse(value);
const isHost = (value: string) => /^[\w.-]+$/.test(value);

/** What the client does with addresses and hosts needs them so. The first that has the name holds. */
const forms = [
  {
    name: /^NATIVE_/,
    fits: isAddress(/^[\w.+-]+:\/\/[^/?#@]+$/),
    example: 'capacitor://localhost',
  },
  // Links may begin with a plain address, as where the page is tried on one machine.
  { name: /^PUBLIC_/, fits: isAddress(/^https?:\/\/[^/?#@]+$/), example: 'https://example.it' },
  { name: /_URL$/, fits: isAddress(/^https:\/\/[^?#@]+$/), example: 'https://example.it' },
  { name: /_ORIGIN$/, fits: isAddress(/^https:\/\/[^/?#@]+$/), example: 'https://example.it' },
  { name: /_(?:HOST|DOMAIN)$/, fits: isHost, example: 'example.it' },
];

/** By the code with which the application refuses to start. */
const refusals: Record<string, string> = {
  SUPABASE_PROJECT_REF_INVALID: 'SUPABASE_PROJECT_REF must be 20 small letters and digits',
  SUPABASE_URL_INVALID:
    'SUPABASE_URL must be https://, SUPABASE_PROJECT_REF, a dot and SUPABASE_PROJECT_DOMAIN',
  SUPABASE_PUBLIC_KEY_INVALID: 'SUPABASE_PUBLISHABLE_KEY must be a publishable or an anon key',
  SUPABASE_ERASURE_GATEWAY_KEY_INVALID:
    'SUPABASE_ERASURE_GATEWAY_ANON_KEY must be the anon key of SUPABASE_PROJECT_REF',
};

/** No complaint repeats a value, since it may be a secret. */
function findFaults(settings: Record<string, string>): string[] {
  const names = Object.keys(settings);
  if (!names.length) return [];
  const faults = needed.filter((name) => !settings[name]).map((name) => `${name} is missing`);
  for (const name of names) {
    const value = settings[name]!;
    const form = forms.find((other) => other.name.test(name));
    if (isSecretKey(value)) faults.push(`${name} is a secret key, and everybody can read the page`);
    else if (form && !form.fits(value)) faults.push(`${name} must look like ${form.example}`);
  }
  if (faults.length) return faults;
  try {
    readBackendConfig(settings);
    return [];
  } catch (error) {
    const code = errorCode(error)!;
    return [refusals[code] ?? code];
  }
}

/**
 * Ends a hosted build whose settings the application would refuse, or could not use. Once a visitor's
 * browser does it, a secret key has been published. Without any setting the build only tries the code.
 */
export function checkSettings(): Plugin {
  return {
    name: 'quillorant:check-settings',
    apply: (_config, { command, mode }) => command === 'build' && mode !== 'loopback',
    configResolved() {
      const faults = findFaults(hostedSettings());
      if (faults.length) throw new Error(`${faults.join('.\n')}.`);
    },
  };
}
