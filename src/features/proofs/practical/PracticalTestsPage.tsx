/*
 * Full page for practical tests: an empty-state panel whose button opens the sheet, with a text
 * for the side that is active.
 */
import { TestIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { PracticalTestsDialog, type PracticalTestsDialogProps } from './PracticalTestsDialog.tsx';

export default function PracticalTestsPage(props: PracticalTestsDialogProps) {
  // Any context other than 'company', also an absent one, gets the worker's text.
  const text =
    props.scope.context_type === 'company'
      ? 'Segui le prove proposte e valuta le consegne. Una nuova prova si propone dal profilo di un lavoratore o dal Radar.'
      : 'Apri le proposte, rispondi o invia la consegna per la revisione umana.';
  return (
    <div data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={TestIcon}
        title="Prove pratiche"
        text={text}
        action={<PracticalTestsDialog {...props} trigger={{ variant: 'filled' }} />}
      />
    </div>
  );
}
