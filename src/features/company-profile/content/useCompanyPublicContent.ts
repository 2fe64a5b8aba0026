/*
 * Reads one kind of a company's public content through `useLongList`. Each further page is joined
 * to what is already shown, so the last page holds the whole list so far and is the only one
 * handed out. Beside the list, the hook gives a way to read it again and a read of one job that
 * leaves the list as it is.
 */
import { isPassing } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { actingOf, asViewer } from '#core/identity/actingScope.ts';
import { type CompanyProfileRuntime, viewerKey } from '../page/runtime.records.ts';
import {
  type CompanyPublicContentPage,
  type ContentAction,
  contentPageSize,
  type ContentRequest,
  withNextPage,
} from './content.records.ts';

export interface ContentProps {
  runtime: CompanyProfileRuntime;
  /** Changes with every read of the company's page: the list is then read again, and stays. */
  resourceKey: string;
  active?: boolean;
}

/** A company's jobs, posts or reviews, page by page. */
export function useCompanyPublicContent<Action extends ContentAction>(
  action: Action,
  { runtime, resourceKey, active = true }: ContentProps,
) {
  type Page = CompanyPublicContentPage<Action>;
  const { target, publicPreview, publicContentService: service } = runtime;
  // Needs `publicContentService` in the runtime. `part` is spread last: nothing for the first
  // page, a cursor for the next, a job's id for one job.
  const readPage = (part: Pick<ContentRequest, 'cursor' | 'job_id'>, assertCurrent?: () => void) =>
    service!.getPublicContent(
      {
        context_type: 'company',
        context_id: target.context_id,
        ...asViewer(actingOf(runtime)),
        action,
        limit: contentPageSize,
        ...(publicPreview && { public_preview: true }),
        ...part,
      },
      { assertCurrent },
    ) as Promise<Page>;

  // Null keeps the list from being read at all. As part of the query's key, it gives another
  // viewer a list of their own.
  const key = viewerKey(runtime);
  const { query, pages, hasFailed, busy, more } = useLongList({
    queryKey: ['company-content', action, key],
    async queryFn({ pageParam: shown, signal }) {
      const assertCurrent = () => signal.throwIfAborted();
      if (!shown) return readPage({}, assertCurrent);
      return withNextPage(shown, await readPage({ cursor: shown.next_cursor }, assertCurrent));
    },
    initialPageParam: null as Page | null,
    // The whole page is passed on, not just its cursor, because `queryFn` joins the next items to
    // it. Null ends the list.
    getNextPageParam: (shown) => (shown.has_more ? shown : null),
    isPassing,
    enabled: active && key !== null,
    readFor: resourceKey,
    gcTime: 0,
  });

  const data = pages?.at(-1) ?? null;
  // A failure is told only while there is nothing to show; a failed next page or re-read leaves
  // the list in place.
  return {
    data,
    hasFailed: hasFailed && !data,
    busy,
    more,
    retry: () => void query.refetch(),
    /** One job as it is now. */
    detail: async (job_id: string) =>
      (await withWriteTimeout(() => readPage({ job_id }))).items[0]!,
  };
}
