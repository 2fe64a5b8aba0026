import type { Backend } from './backend.ts';
import companyProfile from './channels/companyProfile.ts';
import { ownerOfAlias } from './domain/aliases.ts';
import { findCompany } from './domain/companies/profiles.ts';
import { projectCompany } from './domain/companies/projection.ts';
import { sightAs } from './domain/companies/sight.ts';
import { isReadable } from './domain/posts/access.ts';

const isRead = /\/(?:get|list|search)_\w+$/;
/** These name what they are about, but not whose page it stands on. */
const isDecision = /review|moderation/;

/**
 * For `openTestBackend`: during every test somebody has the page of a company open. A command in its
 * name that changes what stands there must send the hint by which the page reads again: nothing else would
 * miss it, since a page also reads by itself now and then. One that sends none is answered 500.
 */
export function underAnOpenPage(backend: Backend, handle: typeof fetch): typeof fetch {
  const { db, command, onHint } = backend;
  const { context_id: id } = ownerOfAlias(db, 'ferrerolegno')!;

  const shown = () =>
    command((tools) => {
      const company = findCompany(db, id);
      if (!company) return '';
      const sight = sightAs(company, 'connection');
      const { jobs, posts, reviews } = sight.sections;
      const { counts: _figures, presence: _now, ...page } = projectCompany(tools, sight);
      return JSON.stringify([
        page,
        jobs && db.all("SELECT * FROM job_request WHERE author_id = ? AND status = 'aperta'", id),
        posts && db.all(`SELECT * FROM post WHERE author_id = ?2 AND ${isReadable}`, null, id),
        reviews && db.all('SELECT * FROM profile_review_published WHERE recipient_id = ?', id),
      ]);
    });

  let told = 0;
  onHint(({ channel, key }) => {
    if (channel.name === companyProfile.name && key === id) told += 1;
  });
  return async (input, init) => {
    const address = input instanceof Request ? input.url : input.toString();
    const body = typeof init?.body === 'string' ? init.body : '';
    const mayChangeIt = !isRead.test(address) && (body.includes(id) || isDecision.test(address));
    if (!mayChangeIt) return handle(input, init);
    const [before, toldBefore] = [shown(), told];
    const reply = await handle(input, init);
    if (told > toldBefore || shown() === before) return reply;
    console.error(`${address} changes the page of a company: announceOnCompanyPage must tell it`);
    return new Response('{"message":"company_page_not_told"}', { status: 500 });
  };
}
