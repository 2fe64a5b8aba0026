/*
 * Splits a company's agreements into the primary one and the others, and draws a titled section of
 * cards for each group that has rows.
 */
import type { PublicCollectiveAgreement } from './agreement.records.ts';
import { CollectiveAgreementCard } from './CollectiveAgreementCard.tsx';

export function CollectiveAgreementsList({
  agreements = [],
}: {
  /**
   * Left out, it counts as an empty list and gets the same sentence.
   */
  agreements?: readonly PublicCollectiveAgreement[];
}) {
  if (agreements.length === 0) {
    return <p className="text-muted">Nessun contratto pubblico configurato.</p>;
  }
  // The keys serve as titles, labels and React keys, and their order is the order on the page. The
  // two filters are opposites, so a row lands in exactly one group and keeps its place among its
  // neighbours.
  const groups = {
    'CCNL principale': agreements.filter((row) => row.is_primary),
    'Altri accordi applicati': agreements.filter((row) => !row.is_primary),
  };
  return (
    <div className="flex flex-col gap-4">
      <p className="text-xs text-muted">
        {
          "Il CCNL principale e gli eventuali accordi aggiuntivi sono mostrati separatamente. La fonte CNEL identifica il contratto; l'applicazione all'azienda resta dichiarata o verificata."
        }
      </p>
      {Object.entries(groups).map(
        ([title, rows]) =>
          rows.length > 0 && (
            <section key={title} aria-label={title} className="flex flex-col gap-2">
              <p className="text-xs font-semibold text-muted">{title}</p>
              {rows.map((row) => (
                <CollectiveAgreementCard
                  key={row.company_collective_agreement_id}
                  agreement={row}
                />
              ))}
            </section>
          ),
      )}
    </div>
  );
}
