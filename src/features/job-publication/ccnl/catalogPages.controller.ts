import type { IsCurrent } from '#core/data/currency.ts';
import type {
  CcnlCatalogFilters,
  JobCatalogService,
} from '#features/jobs/adapter/jobCalls.records.ts';
import type { CcnlCatalogPage } from '#features/jobs/announcement/ccnl.records.ts';

type Filters = CcnlCatalogFilters & { expected_account_id?: string };

const pageSize = 100;
const maxPages = 10;

export async function readCatalogPage(
  service: JobCatalogService,
  filters: Filters,
  isCurrent: IsCurrent,
): Promise<CcnlCatalogPage> {
  if (!isCurrent()) throw new Error('STALE_CATALOG');
  const page = await service.catalog(filters);
  if (!isCurrent()) throw new Error('STALE_CATALOG');
  return page;
}

/** The last page, holding the agreements of all. */
export async function readCatalogPages(
  service: JobCatalogService,
  filters: Filters,
  isCurrent: IsCurrent,
): Promise<CcnlCatalogPage> {
  const rows = new Map<string, CcnlCatalogPage['agreements'][number]>();
  let cursor: unknown;
  for (let count = 0; count < maxPages; count += 1) {
    const page = await readCatalogPage(service, { ...filters, limit: pageSize, cursor }, isCurrent);
    for (const row of page.agreements) {
      if (rows.has(row.id)) throw new Error('INVALID_CATALOG_PAGE');
      rows.set(row.id, row);
    }
    if (!page.has_more) return { ...page, agreements: [...rows.values()] };
    if (!page.next_cursor || JSON.stringify(page.next_cursor) === JSON.stringify(cursor)) {
      throw new Error('INVALID_CATALOG_CURSOR');
    }
    cursor = page.next_cursor;
  }
  throw new Error(
    'Il catalogo contiene troppe voci. Riduci i contratti configurati prima di proseguire.',
  );
}
