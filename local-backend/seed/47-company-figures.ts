/*
 * Fills the visit counts of the companies and adds three old, archived requests to Ferrero Legno.
 * Everything runs in one command whose clock stands at yesterday 18:00, and the dates are counted
 * back from there. The numbers come from weekday, age and the company's place in the list, with no
 * chance involved.
 */
import { dayMs } from '#core/data/time.ts';
import { newId } from '../core/tools.ts';
import { companies } from './people.ts';
import { defineSeed } from './world.ts';

/** From Sunday on: a company is looked at on working days. */
const visitsByWeekday = [1, 5, 6, 4, 6, 3, 2];

/** Answered long ago, and still counted: days ago, from whom, about which of the items, what. */
const pastRequests = [
  [27, 'chiara_lombardi', 'project', 'Mi piacerebbe seguire con voi le finiture di questo lavoro.'],
  [21, 'luca.gattuso', 'project', 'Se vi serve documentare il cantiere, sono disponibile.'],
  [14, 'tommaso.sartori', 'need', 'Conosco un ragazzo in gamba per questo posto: ve lo presento?'],
] as const;

export default defineSeed(({ backend, daysAgo, through }) => {
  daysAgo(1, '18:00');
  backend.command(({ db, now }) => {
    // Day 0 is therefore yesterday, and a request of 27 days lies 28 days before today.
    const before = (days: number, hours = 0) =>
      new Date(Date.parse(now) - days * dayMs - hours * 3_600_000);

    for (const [place, { alias }] of companies.entries()) {
      const { id: company_id } = through(alias);
      // Members don't count as visitors of their own company. Sorting by name keeps the rotation
      // below the same at each start.
      const visitors = db.all<{ id: string }>(
        `SELECT id FROM worker WHERE account_id NOT IN
           (SELECT account_id FROM company_member WHERE company_id = ?) ORDER BY full_name`,
        company_id,
      );
      for (let day = 0; day < (place === 0 ? 120 : 45); day += 1) {
        // The remainder adds 0, 1 or 2, so equal weekdays differ a little.
        const usual = visitsByWeekday[before(day).getUTCDay()]! + ((day * 7 + place) % 3);
        // Visits thin out with age and with each later company. For the first company a Monday 45
        // days back gives (5 + 0) / (1 + 1) = 2.5, rounded to 3.
        const visits = Math.round(usual / (1 + day / 45 + place / 2));
        for (let visit = 0; visit < visits; visit += 1) {
          db.insert('company_visit', {
            company_id,
            viewer_type: 'worker',
            viewer_id: visitors[(day + visit) % visitors.length]!.id,
            viewed_at: before(day, visit).toISOString(),
          });
        }
      }
    }

    const { id: company_id } = through('ferrerolegno');
    // The kind names the table, the type, the source and the id column: 'need' reads company_need
    // and fills company_need_id. The item is the one with the highest priority and must exist. The
    // last update falls two days after the request.
    for (const [days, alias, kind, message] of pastRequests) {
      const first = `SELECT id FROM company_${kind} WHERE company_id = ? ORDER BY priority DESC`;
      db.insert('company_request', {
        id: newId(),
        company_id,
        worker_id: through(alias).id,
        client_request_id: newId(),
        type: `${kind}_interest`,
        source: `${kind}_card`,
        [`company_${kind}_id`]: db.get<{ id: string }>(first, company_id)!.id,
        message,
        status: 'archived',
        created_at: before(days).toISOString(),
        updated_at: before(days - 2).toISOString(),
      });
    }
  });
});
