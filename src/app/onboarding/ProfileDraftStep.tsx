/*
 * Renders the form for name, alias and city and decides when the profile is complete. The text
 * lives in the parent's draft: each keystroke goes out through onChange as a partial draft and
 * comes back as a prop. The alias takes a longer way, cleaned by sanitizeAliasInput before it is
 * stored and then judged by useAliasCheck, whose result drives the field's message, its mark and
 * the next command.
 */
import type { AccountRecord } from '#core/identity/auth.ts';
import { sanitizeAliasInput } from '#core/identity/aliasRules.ts';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { BlockIcon, BusyIcon, ErrorIcon, LocateIcon, RetryIcon, SuccessIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CityField } from './CityField.tsx';
import { canLocateCity } from './locateCity.ts';
import { accountImageOf, type ProfileDraft } from './onboardingDraft.ts';
import { StepPage } from './StepPage.tsx';
import { useAliasCheck } from './useAliasCheck.ts';

interface ProfileDraftStepProps {
  draft: ProfileDraft;
  user: AccountRecord;
  checkAlias(alias: string): Promise<unknown>;
  /** Called at every change, so that nothing typed is lost by a reload or a step back. */
  onChange(typed: Partial<ProfileDraft>): void;
  onBack(): void;
  onNext(): void;
}

/** Name, alias and city: the least that a space needs to be found. */
export function ProfileDraftStep(props: ProfileDraftStepProps) {
  const { draft, user, checkAlias, onChange, onBack, onNext } = props;
  const { name, city } = draft;
  const isCompany = draft.type === 'company';
  // Works on the stored alias, not on the raw input, so what is checked is what the draft holds. A
  // failure of kind system is shown as a hint instead of a field error, because it does not say
  // that the alias itself is wrong.
  const alias = useAliasCheck(draft.alias, checkAlias);
  const nameLabel = isCompany ? 'Nome azienda' : 'Nome utente';
  // Counted without outer spaces, while the stored name keeps them. " A " counts as 1 and is
  // marked invalid, "Al " counts as 2 and passes, and an empty name gets no mark at all, so an
  // untouched field does not look wrong.
  const nameLength = name.trim().length;
  // All three must hold before the next command opens. The minLength on the field counts spaces as
  // well, so this trimmed check is the stricter one.
  const isComplete = nameLength >= 2 && city.trim().length >= 2 && alias.isFree;
  // A company does not borrow the personal picture of the account that creates it.
  const image = isCompany ? null : accountImageOf(user);

  return (
    <StepPage onBack={onBack} onNext={onNext} disabled={!isComplete} busy={alias.busy}>
      <div className="flex items-center gap-4">
        <Avatar name={name} image={image} type={draft.type} size={64} />
        <div>
          <p className="font-semibold">
            {isCompany ? 'Aggiungi il logo' : image ? 'Foto profilo' : 'Aggiungi una foto'}
          </p>
          <p className="text-pretty text-muted">
            Potrai aggiungere foto o logo dal tuo profilo dopo questo passaggio.
          </p>
        </div>
      </div>
      <Field
        label={nameLabel}
        placeholder={nameLabel}
        hint={
          isCompany
            ? 'Sarà il nome visibile del tuo spazio aziendale.'
            : 'Sarà il tuo nome visibile su Vesk.'
        }
        autoComplete={isCompany ? 'organization' : 'name'}
        autoCapitalize="words"
        enterKeyHint="next"
        minLength={2}
        maxLength={120}
        aria-invalid={nameLength === 1 || undefined}
        end={nameLength > 1 ? <Good /> : nameLength === 1 && <ErrorIcon className="text-danger" />}
        value={name}
        onChange={(event) => onChange({ name: event.target.value })}
      />
      <Field
        label="Alias"
        placeholder="alias"
        hint={
          alias.kind === 'system' ? alias.error : 'Il nome unico con cui vuoi essere riconosciuto.'
        }
        error={alias.kind === 'system' ? null : alias.error}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
        enterKeyHint="next"
        end={<AliasMark {...alias} />}
        value={draft.alias}
        onChange={(event) => onChange({ alias: sanitizeAliasInput(event.target.value) })}
      />
      <CityField value={city} onValueChange={(next) => onChange({ city: next })} />
      {canLocateCity && (
        <p className="flex items-center gap-2 text-xs text-muted">
          <LocateIcon className="size-4" />
          Usa la mia posizione attuale
        </p>
      )}
    </StepPage>
  );
}

const Good = () => <SuccessIcon className="text-green-ink" />;

/**
 * The order matters: a running check hides the outcome of the one before. Only a system failure
 * offers a retry button, since a taken or badly formed alias needs different text, not another
 * request. When no case applies and the alias is not free, nothing is drawn.
 */
function AliasMark({ busy, kind, isFree, retry }: ReturnType<typeof useAliasCheck>) {
  if (busy) return <BusyIcon className="animate-spin text-muted" />;
  if (kind === 'taken') return <BlockIcon className="text-danger" />;
  if (kind === 'format') return <ErrorIcon className="text-danger" />;
  if (kind === 'system') return <IconButton icon={RetryIcon} label="Riprova" onClick={retry} />;
  return isFree && <Good />;
}
