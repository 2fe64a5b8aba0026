/*
 * Gathers what identifies the running application into one record. Name, version, build and bundle
 * id come from the native plugin, while commit, date and channel come from the build environment.
 * On the web, or when the plugin fails, fallbacks fill the plugin's part.
 */
import { buildEnvironment } from './buildEnvironment.ts';
import { appPlugin } from '#core/native/appPlugin.ts';
import { isNativePlatform, nativePlatform } from '#core/native/platform.ts';

interface BuildInfo {
  name: string;
  version: string;
  build: string;
  bundleId: string | null;
  platform: string;
  native: boolean;
  commit: string;
  buildDate: string;
  buildDateRaw: string;
  channel: string;
}

const missing = '—';
const dateFormat = new Intl.DateTimeFormat('it-IT', {
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/**
 * An empty or unreadable text gives an invalid date, on which `format` would throw, so it is
 * tested first.
 */
function formatBuildDate(text: string): string {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? missing : dateFormat.format(date);
}

/**
 * Trimmed before the cut, so that leading spaces take none of the 12 places.
 */
function shortBuildId(id: string): string {
  return id.trim().slice(0, 12);
}

/** Which application this is, as people quote it when they ask for help. */
async function getBuildInfo(): Promise<BuildInfo> {
  const native = isNativePlatform();
  const app = native ? await appPlugin.getInfo().catch(() => null) : null;
  const {
    QUILLORANT_BUILD_ID: id = '',
    QUILLORANT_BUILD_DATE: date = '',
    QUILLORANT_CHANNEL: channel = '',
  } = buildEnvironment;
  // `||` also replaces an empty string from the plugin, which `??` would let through.
  return {
    name: app?.name || 'Quillorant',
    version: app?.version || 'web',
    build: app?.build || missing,
    bundleId: app?.id || null,
    platform: nativePlatform(),
    native,
    commit: shortBuildId(id),
    buildDate: formatBuildDate(date),
    buildDateRaw: date,
    channel,
  };
}

export const buildInfo = Object.freeze({ getInfo: getBuildInfo });
