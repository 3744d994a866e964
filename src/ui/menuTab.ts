import { makePubSubContext } from '../base/channel';

export type MenuTab = 'sales' | 'depot';

/** Which half of the main menu shows, now or when it next opens. Until one is chosen: the first with entries. */
export let selectedTab: MenuTab | undefined;
export const onTabSelected = makePubSubContext();

export function selectTab(tab: MenuTab): void {
  selectedTab = tab;
  onTabSelected.publish();
}
