import companyProfile from '../../channels/companyProfile.ts';
import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { announce } from '../posts/notices.ts';
import { findCompany } from './profiles.ts';
import { sightAs } from './sight.ts';

/**
 * Open pages of a company read again after a change to what other features show there: its jobs,
 * posts or reviews. Nothing happens for a worker.
 */
export function announceOnCompanyPage(
  { db, hint }: Tools,
  { id }: Pick<Party, 'id'>,
  section: 'jobs' | 'posts' | 'reviews',
): void {
  const company = findCompany(db, id);
  if (company && sightAs(company, 'connection').sections[section]) hint(companyProfile, id);
}

/** Tells the page of its author, and those of the companies that reposted it. */
export function announceOnPagesWithPost(tools: Tools, postId: string): void {
  const authors = tools.db.all<{ id: string }>(
    'SELECT DISTINCT author_id AS id FROM post WHERE id = ?1 OR original_id = ?1',
    postId,
  );
  for (const author of authors) announceOnCompanyPage(tools, author, 'posts');
}

/** Others may read all posts of somebody from now on, or none: also on the pages of companies that share one. */
export function announcePostsOf(tools: Tools, authorId: string): void {
  announce(tools);
  const sharing = tools.db.all<{ id: string }>(
    `SELECT DISTINCT post.author_id AS id FROM post JOIN post shown ON shown.id = post.original_id
     WHERE shown.author_id = ?`,
    authorId,
  );
  for (const company of sharing) announceOnCompanyPage(tools, company, 'posts');
}
