/*
 * Draws the second step: the conditions, the CCNL part for subordinate work, and the pay. Watched
 * values come in through useValues and edits leave through change, in patches built so that fields
 * which depend on each other move together: another arrangement empties the agreement and the
 * amounts, a newly picked level brings its minimum pay. Errors come from the state passed in. The
 * advice for a Flash job is worked out here and handed down to the editor.
 */
import { useMemo } from 'react';
import { CcnlSelector } from '#features/job-publication/ccnl/CcnlSelector.tsx';
import { FieldError, PublicationSection } from '#features/job-publication/form/fields.tsx';
import { usePublication, useValues } from '#features/job-publication/form/usePublication.ts';
import { isHourlyOnly, noCcnl } from '#features/job-publication/form/formValues.records.ts';
import type { PublicationState } from '#features/job-publication/form/publication.records.ts';
import { adviseFlashArrangement } from '#features/job-publication/rules/flashAdvisor.records.ts';
import type { JobConditions } from '#features/job-publication/rules/modes.records.ts';
import type { CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import { ccnlMinimumPay } from '#features/jobs/announcement/pay.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { PayIcon, RetryIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { JobConditionsEditor } from './JobConditionsEditor.tsx';
import { PaySection } from './PaySection.tsx';

const titles = {
  flash: 'Condizioni del Flash',
  stage: 'Il percorso formativo',
  freelance: 'L’incarico professionale',
  contratto: 'Il contratto proposto',
};

export function ConditionsStep({ state }: { state: PublicationState }) {
  const { inputs, form, change } = usePublication();
  // Only these three values are watched; the advice below reads the others from the form at the
  // moment it is computed.
  const {
    contract_type: mode,
    conditions,
    employment_regime: regime,
  } = useValues('contract_type', 'conditions', 'employment_regime');
  const { conditionErrors: errors } = state;
  const actorType = inputs.actor.context_type;
  // Only a Flash job has a field for its arrangement.
  const refusal = mode === 'flash' ? undefined : errors.arrangement;
  // The section has room for one message. If a stage has both arrangement and conditions marked,
  // the arrangement's text is shown and the other waits until that one is mended.
  const error = refusal ?? errors.conditions ?? errors.employment_regime;
  // The job's words change only on the first step, so they need no watching.
  const isAdvised = mode === 'flash' && state.step === 2;
  // Going back to step 1 turns isAdvised off and coming here turns it on, which is what makes the
  // advice read the edited words. Answers given on this step do not compute it again.
  const assessment = useMemo(
    () => (isAdvised ? adviseFlashArrangement(form.getSnapshot(), actorType) : null),
    [isAdvised, form, actorType],
  );

  function changeConditions(next: JobConditions): void {
    // An edited job brings the reason that was sent for its old arrangement.
    const blank = {
      compensation_min: '',
      compensation_max: '',
      superminimum_monthly: '',
      ccnl_not_applicable_reason: '',
    };
    // Compares with the arrangement before the answer: an answer that keeps it leaves agreement
    // and pay alone, while one that replaces or drops it empties them. All goes in one change, so
    // no draft is saved with the new arrangement beside the old amounts.
    change({
      conditions: next,
      ...(next.arrangement !== conditions.arrangement && { ...noCcnl, ...blank }),
    });
  }

  // The wrapper carries two names because errors of both are shown in this section.
  // scrollToFirstConditionError finds the same element by either and scrolls to its start, where
  // the message is.
  return (
    <div className="flex flex-col gap-4">
      <div
        data-condition-key="conditions"
        data-publication-field="employment_regime"
        className="scroll-mt-24"
      >
        <PublicationSection
          title={titles[mode]}
          description="Indica condizioni chiare: saranno visibili anche nell’annuncio."
          error={error !== undefined}
        >
          <FieldError message={error} />
          <JobConditionsEditor
            {...{ mode, actorType, errors, assessment }}
            value={conditions}
            onChange={changeConditions}
          />
        </PublicationSection>
      </div>
      {regime === 'subordinate' && <CcnlSection state={state} />}
      <PaySection errors={errors} />
    </div>
  );
}

/**
 * Drawn only while the regime is subordinate. The agreement and level rows are not watched; the
 * functions below read them from the form when they need them.
 */
function CcnlSection({ state }: { state: PublicationState }) {
  const { inputs, form, change, ...publication } = usePublication();
  const { actor } = inputs;
  const values = useValues(
    'contract_type',
    'conditions',
    'employment_regime',
    'date',
    'collective_agreement_id',
    'collective_agreement_level_id',
    'ccnl_not_applicable_reason',
  );
  const hourlyOnly = isHourlyOnly(values);

  // Returns a patch for the three pay fields, or an empty result when there is no minimum, which
  // adds nothing when spread. Amounts become text, as the form holds them: 9.5 gives '9.5'.
  function minimumOf(level: CcnlLevelRow | null) {
    // Read from the form and not from the last render, so that a level reported right after a new
    // agreement is measured against that agreement.
    const agreement = form.getSnapshot().collective_agreement_snapshot;
    const pay = ccnlMinimumPay(level, { conditions: values.conditions, agreement, hourlyOnly });
    return (
      pay && {
        compensation_period: pay.period,
        compensation_min: String(pay.minimum),
        compensation_max: String(pay.maximum),
      }
    );
  }

  /** A level that was only read again leaves the amounts as the author typed them. */
  function changeCcnlLevel(level: CcnlLevelRow | null, options?: { hydrate: boolean }): void {
    // Id and row are set together, so that applyCcnlMinimum later finds the row of the chosen
    // level; null empties both. A level without a minimum leaves the amounts as they were, even
    // without hydrate.
    change({
      collective_agreement_level_id: level?.id ?? '',
      ccnl_level_snapshot: level,
      ...(!options?.hydrate && minimumOf(level)),
    });
  }

  // Works from the level already in the form, so the author can take the minimum again after
  // changing the hours, without picking the level a second time.
  function applyCcnlMinimum(): void {
    const pay = minimumOf(form.getSnapshot().ccnl_level_snapshot);
    if (pay) change(pay);
    else
      toast.error('Completa ore e livello: serve un minimo verificato per il periodo richiesto.');
  }

  // The refresh button reaches the selector through the state: refreshCatalog raises
  // catalogRefreshVersion, which comes down as refreshVersion. What the selector then reports goes
  // back through recordCatalogState and is used when the attempt is built. A companyId is given
  // only for a company; other actors pass null.
  return (
    <PublicationSection
      title="CCNL e livello"
      description="Seleziona i dati verificati del contratto applicato dall’azienda."
    >
      <CcnlSelector
        service={inputs.catalogService}
        accountId={inputs.accountId}
        runtimeKey={inputs.runtimeKey}
        contextReady={inputs.contextReady}
        isCurrent={publication.isLive}
        refreshVersion={state.catalogRefreshVersion}
        actorType={actor.context_type}
        companyId={actor.context_type === 'company' ? actor.context_id : null}
        employmentRegime={values.employment_regime}
        effectiveDate={values.date}
        collectiveAgreementId={values.collective_agreement_id}
        levelId={values.collective_agreement_level_id}
        nonApplicabilityReason={values.ccnl_not_applicable_reason}
        disabled={state.inFlight}
        errors={state.conditionErrors}
        onCatalogState={publication.recordCatalogState}
        onConfigureCcnl={inputs.onConfigureCcnl}
        onAgreementChange={(agreement) =>
          change({
            collective_agreement_id: agreement?.id ?? '',
            collective_agreement_snapshot: agreement,
          })
        }
        onLevelChange={changeCcnlLevel}
        onNonApplicabilityReasonChange={(reason) => change({ ccnl_not_applicable_reason: reason })}
      />
      <div className="flex flex-wrap gap-2">
        <Button size="sm" icon={PayIcon} onClick={applyCcnlMinimum}>
          Usa il minimo per queste ore
        </Button>
        <Button size="sm" variant="plain" icon={RetryIcon} onClick={publication.refreshCatalog}>
          Aggiorna catalogo CCNL
        </Button>
      </div>
      {hourlyOnly && (
        <p className="text-xs text-muted">
          Per questo rapporto mostriamo la tariffa oraria: serve il minimo orario verificato, senza
          conversioni stimate da giorno o totale.
        </p>
      )}
    </PublicationSection>
  );
}
