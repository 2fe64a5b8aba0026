import type { ReactNode } from 'react';
import { AliasProfileResolver } from '#app/links/AliasProfileResolver.tsx';
import { parsePublicProfileEntry } from '#app/links/publicProfileEntry.ts';
import type { Shell } from '#app/shell/useShell.ts';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';
import { inWorker, type KeptScreen, type PlainScreen } from './entries.ts';

const openTarget = ({ chat }: Shell) => (chat.profileBlocked ? null : chat.profileTarget);

export const preview: KeptScreen = {
  name: 'worker-preview',
  when: (shell) => inWorker(shell) && shell.scope.role === 'owner' && shell.ownedWorkerId,
  at: (shell) => openTarget(shell)?.context_id === shell.ownedWorkerId,
};

export const byId: PlainScreen = { when: openTarget };

export const byAlias: PlainScreen = { render: renderAlias };

function renderAlias(shell: Shell): ReactNode {
  return (
    <AliasProfileResolver
      entry={parsePublicProfileEntry(shell.location)}
      identityKey={shell.rightsKey}
      service={shell.services.aliasService}
      renderProfile={() => <UnavailableSection />}
    />
  );
}
