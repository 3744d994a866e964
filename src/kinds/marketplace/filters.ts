import { makePubSubContext } from '../../base/channel';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { PLATFORMS } from './pieces';

export const PAZARYERI_ORDER_FILTER = { DATE_DESC: 0, DATE_ASC: 1 } as const;
export const PAZARYERI_PICKER_FILTER = { ALL: 0, PICKING: 1, NOT_PICKING: 2 } as const;

export interface OrderFilters {
  order_by: number;
  picker_status: number;
  /** Which sources are shown. */
  platform: Record<number, boolean>;
  /** How the order number begins. */
  order_number: string;
}

export const noFilters = (): OrderFilters => ({
  order_by: PAZARYERI_ORDER_FILTER.DATE_DESC,
  picker_status: PAZARYERI_PICKER_FILTER.ALL,
  platform: Object.fromEntries([...PLATFORMS.keys()].map((source) => [source, true])),
  order_number: '',
});

/** In force until the application ends. */
export const pazaryeri_filters = noFilters();

/** The page of the filters was left, with others or without. */
export const onDremlakFilterAppliedEvent = makePubSubContext<{
  data: Partial<OrderFilters>;
  apply_clicked: boolean;
}>();

export const filterCount = ({ order_number, picker_status, platform }: OrderFilters): number =>
  [
    order_number !== '',
    picker_status !== PAZARYERI_PICKER_FILTER.ALL,
    Object.values(platform).includes(false),
  ].filter(Boolean).length;

/** The orders that are shown, in their order. Those of the same time stay as they came. */
export function applyFilters(
  orders: readonly SiparisBilgileri[],
  { order_by, picker_status, platform, order_number }: OrderFilters,
): SiparisBilgileri[] {
  const hidden = ({ sip_toplayan_adi }: SiparisBilgileri) =>
    sip_toplayan_adi ? PAZARYERI_PICKER_FILTER.NOT_PICKING : PAZARYERI_PICKER_FILTER.PICKING;
  const direction = order_by === PAZARYERI_ORDER_FILTER.DATE_ASC ? 1 : -1;
  return orders
    .filter(
      (order) =>
        picker_status !== hidden(order) &&
        platform[order.sip_kaynak] &&
        order.sip_no.startsWith(order_number),
    )
    .sort((a, b) =>
      a.sip_tarih === b.sip_tarih ? 0 : direction * (a.sip_tarih > b.sip_tarih ? 1 : -1),
    );
}
