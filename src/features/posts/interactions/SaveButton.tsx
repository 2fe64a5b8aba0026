import { cx } from '#ui/cx.ts';
import { SaveIcon } from '#ui/icons.ts';
import { MenuItem } from '#ui/Menu.tsx';
import { toast } from '#ui/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { legacyPostService } from '../feed/feedQueries.adapter.ts';
import { FlagSwitch, type FlagState } from './FlagSwitch.tsx';
import { saves } from './postFlags.adapter.ts';
import { ProfileFlag } from './ProfileFlag.tsx';
import type { ProfileInteraction } from './profileInteraction.records.ts';

interface SaveButtonProps {
  post: PostRecord;
  service?: PostService;
  /** `menu`: an entry of the post's menu. */
  variant?: 'icon' | 'menu';
  /** A visitor's saves on a profile, which the profile's page carries. */
  profileInteraction?: ProfileInteraction | null;
}

const texts = { unknown: 'Stato salvataggio non disponibile', failed: 'Errore' };
const tellDone = (saved: boolean) => toast(saved ? 'Salvato' : 'Rimosso dai salvati');

export function SaveButton(props: SaveButtonProps) {
  const { post, service = legacyPostService, variant = 'icon', profileInteraction } = props;
  const Control = variant === 'menu' ? SaveEntry : SaveControl;
  if (profileInteraction) {
    return (
      <ProfileFlag
        action="save"
        binding={profileInteraction}
        retryLabel="Riprova lo stesso salvataggio"
      >
        {(state, feedback) => (
          <>
            {feedback}
            <Control {...state} />
          </>
        )}
      </ProfileFlag>
    );
  }
  return (
    <FlagSwitch flag={saves} post={post} service={service} texts={texts} onDone={tellDone}>
      {(state) => <Control {...state} />}
    </FlagSwitch>
  );
}

const labelOf = ({ isOn }: FlagState) => (isOn ? 'Rimuovi dai salvati' : 'Salva post');

function SaveControl(state: FlagState) {
  return (
    <button
      type="button"
      aria-label={labelOf(state)}
      title={labelOf(state)}
      aria-pressed={state.isOn}
      aria-disabled={state.isResting}
      className={cx('ql-press ql-post-tool active:scale-85', state.isOn && 'text-accent')}
      onClick={state.toggle}
    >
      <SaveIcon className={cx(state.isOn && 'fill-current')} />
    </button>
  );
}

function SaveEntry(state: FlagState) {
  return (
    <MenuItem icon={SaveIcon} disabled={state.isResting} onSelect={() => state.toggle()}>
      {labelOf(state)}
    </MenuItem>
  );
}
