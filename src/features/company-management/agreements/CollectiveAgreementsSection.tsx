/*
 * Shows the agreements a company applies and, to those who may edit, the means to add, change or
 * remove them. SectionFrame receives the editor and passes the data on to the inner editor. There
 * a chosen catalogue entry decides what stands below the list: the declaration form while one is
 * chosen, the search otherwise. Both the search and the edit button of a card choose an entry, so
 * adding and editing share one form.
 */
import { useState } from 'react';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { EmptyNote } from '#ui/states/EmptyNote.tsx';
import { type SavingReport, SectionFrame } from '../section/SectionFrame.tsx';
import { useChosenForm } from '../section/useChosenForm.ts';
import { CatalogSearch, type SearchMode } from './CatalogSearch.tsx';
import type { CatalogEntry, CompanyCcnlProjection } from './ccnl.records.ts';
import { CompanyAgreementLinkCard } from './CompanyAgreementLinkCard.tsx';
import { DeclarationForm } from './DeclarationForm.tsx';
import type { CcnlEditor } from './useCollectiveAgreements.ts';

const texts = {
  loading: 'Caricamento contratti…',
  refresh: 'Aggiorna contratti',
  unavailable: 'Contratti non disponibili.',
  conflict: 'I dati sono cambiati. Aggiorna l’elenco prima di riprovare.',
  uncertain: 'Esito non confermato. Aggiorna l’elenco per verificare il salvataggio.',
};

/**
 * "as const" keeps the values as literals, so that a chosen one fits SearchMode and not just
 * string.
 */
const modes = [
  { value: 'primary', label: 'CCNL principale' },
  { value: 'supplementary', label: 'Altro accordo' },
] as const;

export function CollectiveAgreementsSection({
  editor,
  onSavingChange,
}: { editor: CcnlEditor } & SavingReport) {
  return (
    <SectionFrame
      section={editor}
      texts={texts}
      onSavingChange={onSavingChange}
      toolbar={<h3 className="text-base font-semibold">Contratti applicati dall’azienda</h3>}
    >
      {(data) => <CollectiveAgreementsEditor editor={editor} {...data} />}
    </SectionFrame>
  );
}

function CollectiveAgreementsEditor({
  editor,
  agreements,
  permissions,
}: { editor: CcnlEditor } & CompanyCcnlProjection) {
  // Changing the mode goes through choose(null, …), which gets the change as a callback instead of
  // setting it directly. The search has the mode as its key, so a new mode starts it afresh with
  // an empty field.
  const [mode, setMode] = useState<SearchMode>('primary');
  const { chosen, choose, close, formKey } = useChosenForm<CatalogEntry>(`${editor.formKey} ccnl`);
  // Removed links are hidden from the cards only. The form looks its link up in the full list,
  // because adding an agreement again needs the removed link's texts and revision.
  const links = agreements.filter(({ status }) => status !== 'removed');
  // Without can_edit the cards stay readable, but the search and the form are not rendered at all.
  // The form has the entry's id as its key, so choosing another entry mounts a new form instead of
  // reusing the fields of the last one. While a save runs, the fieldset disables every control
  // inside it.
  return (
    <section aria-label="Contratti applicati" className="flex flex-col gap-3">
      <p className="text-muted">
        Un solo CCNL nazionale può essere il principale. Gli accordi aggiuntivi restano distinti. La
        scelta “Pubblico” rispetta anche la privacy della Ririzud Izad.
      </p>
      {!permissions.can_edit && <Note>Contratti in sola lettura.</Note>}
      {links.length === 0 && <EmptyNote>Nessun contratto configurato.</EmptyNote>}
      {links.map((link) => (
        <CompanyAgreementLinkCard
          key={link.id}
          link={link}
          canEdit={permissions.can_edit}
          busy={editor.isLocked}
          onCatalog={editor.catalog}
          onEdit={() => choose(link.agreement)}
          onRemove={() => void editor.mutate({ action: 'remove', link_id: link.id })}
        />
      ))}
      {permissions.can_edit && (
        <fieldset disabled={editor.saving} className="mt-1 flex min-w-0 flex-col gap-3">
          <Segmented
            label="Tipo di contratto da aggiungere"
            items={modes}
            value={mode}
            onValueChange={(next) => choose(null, () => setMode(next))}
          />
          {chosen ? (
            <DeclarationForm
              key={chosen.id}
              formKey={formKey}
              entry={chosen}
              link={agreements.find((link) => link.collective_agreement_id === chosen.id)}
              editor={editor}
              onClose={() => {
                // The error is dismissed together with the form, so that it does not stay on
                // screen after the attempt it belongs to.
                close();
                editor.dismissError();
              }}
            />
          ) : (
            <CatalogSearch key={mode} mode={mode} onCatalog={editor.catalog} onSelect={choose} />
          )}
        </fieldset>
      )}
    </section>
  );
}
