/*
 * Shows the collective agreements that the company applies, as a card with a way to manage them.
 * `CcnlSummaryCard` draws the frame and leaves the body to `Summary`, which goes from loading to
 * error to list or empty notice, with one `Entry` for each link. The card holds no state: phase,
 * data and retry come from the editor it is given.
 */
import { CompanyEmptyNotice } from '#features/company-profile/sections/CompanyCardPieces.tsx';
import { DeclarationStatusBadge } from '#features/company-profile/agreements/CollectiveAgreementCard.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { AgreementIcon, PrivateIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { type CompanyAgreementLink, isAppliedLink } from '../agreements/ccnl.records.ts';
import type { CcnlEditor } from '../agreements/useCollectiveAgreements.ts';

interface SummaryProps {
  editor: CcnlEditor;
  /**
   * Left out for those who may not manage: the button goes, and the empty notice is told that they
   * cannot.
   */
  onManage?: () => void;
}

export function CcnlSummaryCard({ editor, onManage }: SummaryProps) {
  return (
    <SectionCard
      id="company-reality-profile-entry"
      icon={AgreementIcon}
      title="CCNL applicati"
      text="Contratti e inquadramenti dichiarati dall’azienda."
      action={
        onManage && (
          <Button size="sm" disabled={editor.saving} onClick={onManage}>
            Gestisci
          </Button>
        )
      }
    >
      <Summary editor={editor} onManage={onManage} />
    </SectionCard>
  );
}

function Summary({ editor: { phase, data, refreshing, refresh }, onManage }: SummaryProps) {
  if (phase === 'waiting' || phase === 'loading') {
    return (
      <Loading label="Caricamento CCNL">
        <Skeleton className="h-20" />
      </Loading>
    );
  }
  // Loading is already dealt with, so any other phase ends here, as does a ready one without data;
  // below this, `data` is certain to exist.
  if (phase !== 'ready' || !data) {
    return (
      <ErrorBox unasked busy={refreshing} onRetry={() => void refresh()}>
        Non è stato possibile verificare i contratti.
      </ErrorBox>
    );
  }
  // Links that are not applied are left out first, so a company that has only such links gets the
  // empty notice rather than an empty list.
  const links = data.agreements.filter(isAppliedLink);
  if (links.length > 0) {
    return (
      <ul className="flex flex-col gap-2">
        {links.map((link) => (
          <Entry key={link.id} link={link} />
        ))}
      </ul>
    );
  }
  const text = (
    <>
      <span className="block font-semibold text-text">Nessun contratto dichiarato</span>
      Indica i contratti applicati per presentare con chiarezza le condizioni di lavoro.
    </>
  );
  return (
    <CompanyEmptyNotice
      text={text}
      canManage={Boolean(onManage)}
      onManage={onManage}
      label="Aggiungi contratto"
    />
  );
}

function Entry({ link }: { link: CompanyAgreementLink }) {
  const { name, cnel_code } = link.agreement;
  // A missing part leaves no stray separator: a primary link with a code reads "Principale · CNEL
  // …", one without a code just "Principale", and one with neither gives an empty line.
  const facts = [link.is_primary && 'Principale', cnel_code && `CNEL ${cnel_code}`].filter(Boolean);
  // The badge knows two states here: every status other than `verified` is shown as `declared`.
  return (
    <li className="rounded-md border border-line p-3">
      <p className="font-semibold text-pretty">{name}</p>
      <p className="text-xs text-muted">{facts.join(' · ')}</p>
      <div className="mt-2 flex flex-wrap gap-1.5">
        <DeclarationStatusBadge
          agreement={{
            company_declaration_status: link.status === 'verified' ? 'verified' : 'declared',
          }}
        />
        {!link.is_public && <StatusPill icon={PrivateIcon}>Non pubblico</StatusPill>}
      </div>
    </li>
  );
}
