import { SecurityIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';

/** In place of a screen that this person or this configuration does not have. */
export function AdminRefusal({ title, text }: { title: string; text?: string }) {
  return (
    <div role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty isPage icon={SecurityIcon} title={title} text={text} />
    </div>
  );
}
