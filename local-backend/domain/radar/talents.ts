import type { RadarPath } from '#core/routing/notificationLinks.ts';
import type { RadarPreference } from '#features/network/consent/radarConsent.records.ts';
import type { RadarWorker } from '#features/network/radar/radarWorker.records.ts';
import type { FlashProfile, SkillItem } from '#features/worker-profile/page/profile.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { isAvailabilityPaused } from '../agenda/availability.ts';
import { isResting } from '../companies/profiles.ts';
import { openPortrait } from '../identities.ts';
import { radarConsentOf } from '../radarConsent.ts';

interface Candidate {
  id: string;
  full_name: string;
  headline: string | null;
  city: string | null;
  avatar_asset_id: string | null;
  available_for_opportunities: number;
  available_for_flash: number;
  /** What follows is JSON: of most people only some of it is looked at. */
  categories: string;
  flash_profile: string;
  technical_skills: string;
  matching_permissions: string;
}

/** ?1 is the company. Its own team is left out: they could read the notes on themselves. */
const candidates = `SELECT worker.id, full_name, headline, city, available_for_opportunities,
    ${openPortrait} AS avatar_asset_id, available_for_flash, categories, flash_profile, technical_skills, matching_permissions
  FROM worker JOIN radar_consent USING (id) JOIN worker_profile USING (id)
  WHERE participation = 'active'
    AND worker.id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
    AND account_id NOT IN (SELECT account_id FROM company_member WHERE company_id = ?1)`;

/** Only what the worker's permissions allow; undefined when they are not available on this path. */
function sharedBy(db: Database, candidate: Candidate, path: RadarPath): RadarWorker | undefined {
  const { id, full_name, headline, city, avatar_asset_id } = candidate;
  const isCareer = path === 'career';
  if (!candidate[isCareer ? 'available_for_opportunities' : 'available_for_flash']) {
    return undefined;
  }
  if (isAvailabilityPaused(db, id)) return undefined;
  const may: Partial<RadarPreference['matching_permissions']> = JSON.parse(
    candidate.matching_permissions,
  );
  const { categories = [], location }: FlashProfile = isCareer
    ? { categories: JSON.parse(candidate.categories), location: city ?? undefined }
    : JSON.parse(candidate.flash_profile);
  const skills: SkillItem[] =
    isCareer && may.technical_skills ? JSON.parse(candidate.technical_skills) : [];
  return {
    id,
    context_type: 'worker',
    context_id: id,
    opportunity_scope: path,
    full_name,
    avatar_asset_id,
    available: true,
    job_title: isCareer ? headline : null,
    location: may.location ? location || city : null,
    categories: may.categories ? [...categories] : [],
    technical_skills: skills.flatMap(({ name, level }) =>
      name ? [{ name, level: level || null }] : [],
    ),
  };
}

/** The worker as this company may see them now, if at all. The company's own consent is not asked. */
export function findTalent(db: Database, companyId: string, workerId: string, path: RadarPath) {
  const found = db.get<Candidate>(`${candidates} AND worker.id = ?2`, companyId, workerId);
  return found && sharedBy(db, found, path);
}

const atOnce = 100;

/**
 * In the order of their ids, which favours nobody, and only as far as somebody looks: there may be
 * thousands.
 */
export function* talentsAfter(
  db: Database,
  companyId: string,
  path: RadarPath,
  last = '',
): Generator<RadarWorker> {
  const sql = `${candidates} AND worker.id > ?2 ORDER BY worker.id LIMIT ?3`;
  for (let after = last; ; ) {
    const found = db.all<Candidate>(sql, companyId, after, atOnce);
    for (const candidate of found) {
      const talent = sharedBy(db, candidate, path);
      if (talent) yield talent;
    }
    if (found.length < atOnce) return;
    after = found.at(-1)!.id;
  }
}

/** A company's own part in the Radar. While it is paused or closed it takes none, whatever it has agreed to. */
export function companyRadar(db: Database, id: string) {
  const { preference, preference_revision } = radarConsentOf(db, { type: 'company', id });
  const { participation, identity_mode } = preference;
  const is_paused = isResting(db, id);
  return {
    participation: is_paused && participation === 'active' ? ('paused' as const) : participation,
    is_paused,
    identity_mode: identity_mode!,
    consent_revision: preference_revision,
  };
}

/** Both take part: what signals, the selection and practical tests require. */
export const reachableTalent: typeof findTalent = (db, companyId, workerId, path) =>
  companyRadar(db, companyId).participation === 'active'
    ? findTalent(db, companyId, workerId, path)
    : undefined;

/** Whoever may have this context on screen through the Radar reads again. */
export function announceConsentChange({ db, hint }: Pick<Tools, 'db' | 'hint'>, party: Party) {
  const others =
    party.type === 'worker'
      ? db.all(
          "SELECT id FROM company JOIN radar_consent USING (id) WHERE participation = 'active'",
        )
      : db.all('SELECT DISTINCT worker_id AS id FROM radar_signal WHERE company_id = ?', party.id);
  for (const { id } of others) hint(notifications, id as string);
}
