/*
 * Holds each entry of noticeThings against the notification labels and the application's routes,
 * so that a type added without a name or a page fails here.
 */
import { expect, it } from 'vitest';
import { notificationTarget, notificationTargetPath } from '#core/routing/notificationLinks.ts';
import { noticeThings, thingNamed } from '#core/routing/noticeThings.ts';
import { notificationTypeLabel } from '#features/notifications/centre/model.records.ts';
import { plainRoutes, retainedRoutes } from './routes.ts';

const pages = [...retainedRoutes, ...plainRoutes].flatMap(({ path }) => path);

it.each(Object.entries(noticeThings))(
  'a notice of the type %s has a name, and leads to a page',
  (type, thing) => {
    // A label that merely swaps underscores for spaces counts as no name.
    expect(notificationTypeLabel(type)).not.toBe(type.replaceAll('_', ' '));
    // A type without a thing leads nowhere, so only its name is checked.
    if (!thing) return;
    const entity_id = crypto.randomUUID();
    const target = notificationTarget({ type, entity_type: thingNamed(thing).entity, entity_id });
    expect(pages).toContain(notificationTargetPath(target!).split('?')[0]);
  },
);
