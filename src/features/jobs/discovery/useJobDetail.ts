import { useState } from 'react';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { JobRequest, ListedJob } from '../announcement/job.records.ts';
import type { DiscoveryService } from './discovery.records.ts';

export type JobSelection =
  | { phase: 'loading'; job?: undefined; error?: undefined }
  | { phase: 'ready'; job: JobRequest; error?: undefined }
  | { phase: 'unavailable'; job?: undefined; error: unknown };

interface Options {
  service: Pick<DiscoveryService, 'findPublic'>;
  acting: Acting;
  /** Names the list that the job is chosen from: with another one the detail closes. */
  key: string;
  /** False while another page is shown, behind which the detail stays open. */
  routeActive: boolean;
}

/** A job is read again before it opens: it may have been closed since the list was read. */
export function useJobDetail({ service, acting, key, routeActive }: Options) {
  const owner = useForParts([key], () => ({}));
  const [state, setState] = useState<{ owner: object; selected: JobSelection } | null>(null);

  async function open({
    id,
    opportunity_scope,
  }: Pick<ListedJob, 'id' | 'opportunity_scope'>): Promise<void> {
    if (!routeActive) return;
    // The one that is open stays so while it is read again.
    const shown = state?.owner === owner && state.selected.job?.id === id ? state.selected : null;
    const asked = { owner, selected: shown ?? ({ phase: 'loading' } as const) };
    const settle = (selected: JobSelection) =>
      setState((now) => (now === asked ? { owner, selected } : now));
    setState(asked);
    try {
      const command = { ...acting, job_id: id, opportunity_scope };
      const { jobs } = await withWriteTimeout(() => service.findPublic(command));
      settle({ phase: 'ready', job: jobs[0]! });
    } catch (error) {
      if (shown?.job && !isDefinitiveError(error)) return;
      settle({ phase: 'unavailable', error });
    }
  }

  const selected = state?.owner === owner ? state.selected : null;
  useOnChange(routeActive, () => {
    if (selected?.job) void open(selected.job);
  });
  return {
    selected,
    /** One that could not be read counts as closed. */
    isOpen: selected !== null && selected.phase !== 'unavailable',
    open,
    close: () => setState(null),
  };
}
