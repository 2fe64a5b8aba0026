import { useEffect, useRef, useState } from 'react';
import { hasStatus, isDefinitiveError } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useResource } from '#core/hooks/useResource.ts';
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

const endsTheList = hasStatus(401, 403, 404, 409);

/** A company's jobs, posts or reviews, page by page. */
export function useCompanyPublicContent<Action extends ContentAction>(
  action: Action,
  { runtime, resourceKey, active = true }: ContentProps,
) {
  type Page = CompanyPublicContentPage<Action>;
  const { target, publicPreview, publicContentService: service } = runtime;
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

  const pageCount = useRef(1);
  const list = useResource<Page>({
    key: viewerKey(runtime),
    active,
    isPassing: (error) => !isDefinitiveError(error),
    async read(assertCurrent) {
      let rows = await readPage({}, assertCurrent);
      for (let read = 1; read < pageCount.current && rows.next_cursor; read += 1) {
        rows = withNextPage(rows, await readPage({ cursor: rows.next_cursor }, assertCurrent));
      }
      return rows;
    },
  });

  const { refresh } = list;
  const readFor = useRef(resourceKey);
  useEffect(() => {
    if (!active || readFor.current === resourceKey) return;
    readFor.current = resourceKey;
    void refresh();
  }, [active, resourceKey, refresh]);

  const [next, setNext] = useState<'idle' | 'reading' | 'failed'>('idle');
  async function more(): Promise<void> {
    const cursor = list.value?.next_cursor;
    if (!cursor || next === 'reading') return;
    setNext('reading');
    try {
      const page = await withWriteTimeout(() => readPage({ cursor }));
      // A re-read may have moved the end of the list meanwhile: appended there, rows would be missing.
      const follows = (shown: Page) => shown.next_cursor?.id === cursor.id;
      list.update((shown) => (follows(shown) ? withNextPage(shown, page) : shown));
      pageCount.current += 1;
      setNext('idle');
    } catch (error) {
      // The rows stay through an outage; after a refusal the first page says what is left of them.
      if (endsTheList(error)) void refresh();
      setNext('failed');
    }
  }

  return {
    data: list.value,
    hasFailed: list.status === 'error',
    appending: next === 'reading',
    appendError: next === 'failed',
    retry: () => void refresh(),
    more: () => void more(),
    /** One job as it is now. */
    detail: async (job_id: string) =>
      (await withWriteTimeout(() => readPage({ job_id }))).items[0]!,
  };
}
