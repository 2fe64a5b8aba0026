import { pick, requireText } from '#backend/commandParts.records.ts';
import { notMigrated, part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { Rule } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { normalizeUrlField } from '#features/profile/owner/urlField.records.ts';

export const contextRefusal = 'INVALID_COMPANY_CONTEXT';

/** For requests that ignore the members they do not know. */
export const lenient = { members: 'any' } as const;

export const normalizeAbsoluteUrl = normalizeUrlField;

/** The first of these spellings that has a value. */
export const firstOf = (command: PlainRecord, ...names: readonly string[]): unknown =>
  names.map((name) => command[name]).find((value) => value !== undefined && value !== null);

export function requireFitting<T>(value: unknown, rule: Rule<T>, code: string): T {
  if (!rule(value)) throw createBackendError(400, code);
  return value;
}

/** Whoever changes their object afterwards does not change a request on its way. */
export const copyOf = (value: unknown): unknown => JSON.parse(JSON.stringify(value));

/** A text that is needed, under its first name or any of the others. */
export const trimmedAs = (code: string, name: string, ...others: readonly string[]) =>
  part([name, ...others], (command) => ({
    [name]: requireText(firstOf(command, name, ...others), code),
  }));

/** The same for a text that is left out when it is missing or empty. */
export const trimmedIfGiven = (code: string, name: string, ...others: readonly string[]) =>
  part([name, ...others], (command) => {
    const value = firstOf(command, name, ...others) ?? '';
    return value === '' ? {} : { [name]: requireText(value, code) };
  });

export const companyIdNames = ['companyId', 'company_id', 'context_id'];

function requireCompanyType({ context_type: type }: PlainRecord): void {
  if (type && type !== 'company') throw createBackendError(400, contextRefusal);
}

export function resolveCompanyId(command: PlainRecord): string {
  requireCompanyType(command);
  return requireText(firstOf(command, ...companyIdNames), contextRefusal);
}

export const companyId = part([...companyIdNames, 'context_type'], (command) => ({
  companyId: resolveCompanyId(command),
}));

/** The company that is looked at: by id, by alias, or by both. */
export function companyProfileTarget(command: PlainRecord) {
  requireCompanyType(command);
  const written = typeof command.alias === 'string' ? command.alias : '';
  const alias = written.trim().replace(/^@/, '').toLowerCase();
  const needsId = !alias || firstOf(command, ...companyIdNames) !== undefined;
  return {
    context_type: 'company',
    ...(needsId && { context_id: resolveCompanyId(command) }),
    ...(alias && { alias }),
  };
}

export const companyWritableProfileFields = [
  'logo_asset_id',
  'cover_asset_id',
  'cover_image_url',
  'logo_url',
  'name',
  'alias',
  'description',
  'industry',
  'website',
  'email',
  'phone',
  'address',
  'city',
  'vat_number',
  'employee_count',
  'culture_description',
  'weekly_hiring_level',
  'presence_visibility',
  'visibility',
  'social_links',
  'profile_layout',
  'accepts_spontaneous_applications',
  'accepts_collaboration_proposals',
] as const;

/** What is to be written of a company, with every address in it in standard form. */
export function normalizeCompanyProfilePatch(command: PlainRecord): PlainRecord {
  const given = command.patch ?? command.company ?? command;
  if (!isRecord(given)) throw createBackendError(400, 'INVALID_COMPANY_PATCH');
  const patch = pick(given, companyWritableProfileFields);
  for (const name of ['cover_image_url', 'logo_url', 'website']) {
    if (name in patch) patch[name] = normalizeAbsoluteUrl(patch[name]);
  }
  if (isRecord(patch.social_links)) {
    patch.social_links = Object.fromEntries(
      Object.entries(patch.social_links).map(([kind, link]) => [kind, normalizeAbsoluteUrl(link)]),
    );
  }
  return patch;
}

export const companyUnmigratedOperations = notMigrated(
  ['getProfilePosts', 'getProfileReels', 'uploadFile'],
  () => 'COMPANY_CAPABILITY_NOT_MIGRATED',
);
