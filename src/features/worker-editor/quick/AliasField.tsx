/*
 * Takes the public alias as typed, checks it while typing, and tells how many changes are left.
 * The text is controlled from outside: it leaves through `onChange` as typed and returns as
 * `value`, while the normalised alias is derived anew on each render for the error, the mark and
 * the link. The banner and the field share no state.
 */
import { normalizeAlias } from '#core/identity/aliasRules.ts';
import { publicWebOrigin } from '#core/routing/address.ts';
import { shareProfile } from '#features/profile/network/shareProfile.adapter.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { CheckIcon, CloseIcon, LinkIcon, MentionIcon, ShareIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { useInSight } from '#ui/states/useInSight.ts';

export function AliasStatusBanner({ remaining = 0 }: { remaining?: number }) {
  // The negated test also catches NaN, which `remaining <= 0` would let through. An omitted count
  // defaults to 0 and so reads as final.
  if (!(remaining > 0)) {
    return (
      <Note tone="amber" title="Alias definitivo">
        Hai utilizzato le due modifiche disponibili. Il collegamento pubblico resta stabile.
      </Note>
    );
  }
  const isLast = remaining === 1;
  return (
    <Note title={`Puoi cambiarlo ancora ${remaining} ${isLast ? 'volta' : 'volte'}`}>
      {isLast
        ? 'Dopo questa modifica, l’alias diventerà definitivo.'
        : 'Dopo la seconda modifica, l’alias diventerà definitivo.'}
    </Note>
  );
}

interface AliasFieldProps {
  /** As typed. */
  value: string;
  /** Why the backend refused it. */
  refusal: string | null;
  name: string;
  onChange(value: string): void;
  onGenerate(): void;
}

export function AliasField({ value, refusal, name, onChange, onGenerate }: AliasFieldProps) {
  const alias = normalizeAlias(value);
  // A refusal hides the length message. Two characters left after normalising give the minimum
  // error; none left gives no text, yet `isGood` is still false, so a value that normalises to
  // nothing gets the cross.
  const error = refusal ?? (alias && alias.length < 3 ? 'Minimo 3 caratteri' : null);
  const isGood = alias !== '' && !error;
  const link = `${publicWebOrigin()}/@${alias}`;
  // A rejected share is dropped without a message, which also avoids an unhandled rejection.
  const share = () => void shareProfile(name || 'Profilo Quillorant', link).catch(() => {});
  const mark = isGood ? (
    <CheckIcon className="text-green-ink" />
  ) : (
    <CloseIcon className="text-danger" />
  );
  return (
    <div ref={useInSight<HTMLDivElement>(refusal !== null)} className="flex flex-col gap-2">
      <div className="flex items-start gap-2">
        <Field
          label="Alias pubblico"
          placeholder="mario-rossi"
          className="grow"
          icon={MentionIcon}
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          end={value && mark}
          value={value}
          error={error}
          onChange={({ target }) => onChange(target.value)}
        />
        <Button className="mt-6.5" onClick={onGenerate}>
          Genera
        </Button>
      </div>
      {isGood && (
        <div className="flex items-center gap-2">
          <Chip tone="sky" icon={LinkIcon} className="mr-auto min-w-0">
            {link.replace(/^\w+:\/\//, '')}
          </Chip>
          <Button size="sm" variant="plain" icon={ShareIcon} onClick={share}>
            Condividi
          </Button>
        </div>
      )}
    </div>
  );
}
