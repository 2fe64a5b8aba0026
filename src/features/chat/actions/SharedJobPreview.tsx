/*
 * Previews a job shared in a message and opens its detail sheet on request. The shared reference
 * hook reads the job and decides what a press does; its value fills both the card and the sheet,
 * so the two show the same job.
 */
import { Suspense, useState } from 'react';
import type { DiscoveryService } from '#features/jobs/discovery/discovery.records.ts';
import { FlashIcon, JobsIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { ReferenceCard } from './ReferenceCard.tsx';
import { type JobReference, opportunityLabels, readSharedJob } from './sharedJob.records.ts';
import { type ReferenceReader, useSharedReference } from './useSharedReference.ts';

/**
 * Loads the sheet's module on demand and presents its named export as the default one that a lazy
 * import expects.
 */
const JobDetailSheet = lazyOverlay(async () => ({
  default: (await import('#features/jobs/cards/JobDetailSheet.tsx')).JobDetailSheet,
}));

interface PreviewProps {
  service: DiscoveryService;
  reader: ReferenceReader;
  reference: JobReference;
}

const waiting = {
  loading: 'Verifica annuncio…',
  error: 'Annuncio non disponibile. Tocca per verificare.',
};

export function SharedJobPreview({ service, reader, reference }: PreviewProps) {
  const { id, opportunityScope: kind } = reference;
  const [isOpen, setOpen] = useState(false);
  // The kind is part of the reference id, so job 12 as 'flash' and job 12 as 'career' count as two
  // references.
  const {
    phase,
    value: job,
    press,
  } = useSharedReference({
    service,
    reader,
    id: `${kind} ${id}`,
    read: () => readSharedJob(service, reader.scope, reference),
    onOpen: () => setOpen(true),
  });
  // Setting state during render makes React render again at once. If the job goes away, the sheet
  // closes and does not spring open when a job comes back.
  if (isOpen && !job) setOpen(false);
  const Icon = kind === 'flash' ? FlashIcon : JobsIcon;
  return (
    <>
      <ReferenceCard
        label="Annuncio condiviso"
        caption={`Annuncio condiviso · ${opportunityLabels[kind]}`}
        start={<Icon className="size-6" />}
        shown={job && { title: job.title, text: job._author?.name ?? null }}
        {...{ phase, waiting }}
        onPress={press}
      />
      <Suspense>
        <JobDetailSheet job={job} open={isOpen} onClose={() => setOpen(false)} />
      </Suspense>
    </>
  );
}
