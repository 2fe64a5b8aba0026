import {
  type CompanySectionKey,
  companySectionKeys,
} from '#features/company-profile/page/projection.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { isApart } from '../network.ts';
import { type Company, findCompany } from './profiles.ts';

/** In its own preview a company is a stranger to itself. Being on its Radar opens nothing. */
type Standing = 'anonymous' | 'stranger' | 'connection';

/** What one viewer may see of a company. */
export interface CompanySight {
  company: Company;
  /** Null for whoever is not signed in. */
  viewerId: string | null;
  standing: Standing;
  /** Of a paused or closed company there is nothing to see but its name. */
  isOperating: boolean;
  sections: Record<CompanySectionKey, boolean>;
}

const needAccount: readonly CompanySectionKey[] = ['online_presence', 'stories', 'reels', 'posts'];

/** Sections are shared by choice, except what has rules of its own: each post has its audience. */
function audienceOf({ visibility }: Company, key: CompanySectionKey) {
  if (key === 'posts') return 'public';
  return visibility[key] ?? (key === 'jobs' || key === 'reviews' ? 'public' : 'private');
}

export function sightAs(
  company: Company,
  standing: Standing,
  viewerId: string | null = null,
): CompanySight {
  const isOperating = company.lifecycle_state === 'active';
  const reaches = (key: CompanySectionKey) => {
    const audience = audienceOf(company, key);
    if (standing === 'anonymous' && needAccount.includes(key)) return false;
    return audience === 'public' || (audience === 'followers' && standing === 'connection');
  };
  const entries = companySectionKeys.map((key) => [key, isOperating && reaches(key)]);
  return { company, viewerId, standing, isOperating, sections: Object.fromEntries(entries) };
}

/** A viewer is null for whoever is not signed in. Only the company can ask for a preview. */
type Question = [
  db: Database,
  viewer: Pick<Party, 'id'> | null,
  companyId: string,
  preview?: boolean,
];

/**
 * The one rule of who sees what of a company: page, content, pictures, requests and hints all ask
 * it. Null where the company does not exist for the viewer.
 */
export function companySightOf(...[db, viewer, companyId, preview]: Question): CompanySight | null {
  const company = findCompany(db, companyId);
  if (!company || (preview && viewer?.id !== companyId)) return null;
  if (!viewer) return sightAs(company, 'anonymous');
  if (isApart(db, viewer.id, companyId)) return null;
  const inCircle = 'SELECT 1 FROM network_circle WHERE context_id = ? AND other_id = ?';
  const isTied = db.get(inCircle, companyId, viewer.id) !== undefined;
  return sightAs(company, isTied ? 'connection' : 'stranger', viewer.id);
}

export const requireCompanySight = (...question: Question): CompanySight =>
  companySightOf(...question) ?? refuse(404, 'profile_not_found');
