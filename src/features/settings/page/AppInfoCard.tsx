/*
 * Shows the details of the installed build as a list of labels and values, with a waiting line in
 * its place until the build info has been read.
 */
import { useResource } from '#core/hooks/useResource.ts';
import { buildInfo } from '#core/release/buildInfo.ts';
import { SettingsCard } from './SettingsCard.tsx';

/**
 * Pairs a visible label with the key it reads from the build info. `as const` keeps the keys
 * literal, so `info[key]` stays typed; an empty value is shown as a dash.
 */
const terms = [
  ['Versione', 'version'],
  ['Build', 'build'],
  ['Piattaforma', 'platform'],
  ['Canale', 'channel'],
] as const;

export function AppInfoCard() {
  const { value: info } = useResource({ key: 'build', read: buildInfo.getInfo });
  return (
    <SettingsCard title="Informazioni sull’app">
      {info ? (
        <dl className="divide-y divide-line">
          {terms.map(([term, key]) => (
            <div key={key} className="flex justify-between gap-4 py-2.5">
              <dt className="text-muted">{term}</dt>
              <dd className="truncate font-semibold">{info[key] || '—'}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <output className="text-muted">Verifica della versione installata…</output>
      )}
      <p className="text-xs text-pretty text-muted">
        La segnalazione dei problemi da questa pagina non è ancora disponibile. Nessun log viene
        inviato automaticamente.
      </p>
    </SettingsCard>
  );
}
