// The devices that the technicians mend, and the faults that they usually have.

export interface DeviceKind {
  /**
   * The letters before the dash group the kinds: UPB for gas boilers, KLI for cooling and heat
   * pumps, BRO for a boat and its motor. Of these only UPB contains a U, so a new prefix must be
   * chosen with the rule for gas devices in mind.
   */
  acIdent: string;
  /**
   * The power or length is part of the text, as in "24 kW" or "9,8 m"; no other field holds it as
   * a number.
   */
  acName: string;
  /** How its serial numbers begin. */
  serial: string;
  /** How many it consists of, where that isn't one. */
  pieces?: number;
  /**
   * Short complaints in a customer's words. They aren't paired by position with the works or
   * results: the first boiler has three faults but two of each of the others.
   */
  faults: string[];
  /** Names of the services that are charged. */
  services: string[];
  /**
   * Labour done on the device. Unlike the services, these texts have no entry in servicePrices. A
   * service is priced by its exact text, and as that record accepts any string as a key, the
   * compiler won't notice a name that differs by a letter. Kinds may share a work, as both gas
   * boilers do.
   */
  works: string[];
  /**
   * What a technician writes down at the end, in whole sentences. A result fits the kind of device
   * but not a certain fault, so one picked freely may answer a different complaint.
   */
  results: string[];
}

/** Gas devices have a code with U: their reports go to the gas company. */
export const deviceKinds: DeviceKind[] = [
  {
    acIdent: 'UPB-0001',
    acName: 'Plinski kondenzacijski bojler 24 kW',
    serial: 'PB24',
    faults: ['Ne grije sanitarnu vodu.', 'Tlak u sustavu pada svakih nekoliko dana.', 'Gasi se nakon paljenja, dojavljuje grešku F28.'],
    services: ['Godišnji servis plinskog bojlera', 'Podešavanje izgaranja'],
    works: ['Čišćenje izmjenjivača i plamenika', 'Ispitivanje nepropusnosti plina'],
    results: ['Očišćen plamenik, zamijenjena elektroda. Radi ispravno.', 'Nadopunjena ekspanzijska posuda na 1 bar.'],
  },
  {
    acIdent: 'UPB-0002',
    acName: 'Plinski protočni bojler 19 kW',
    serial: 'PP19',
    faults: ['Slab plamen i mlaka voda.', 'Ne pali nakon zamjene plinomjera.'],
    services: ['Godišnji servis plinskog bojlera'],
    works: ['Čišćenje izmjenjivača i plamenika', 'Ispitivanje nepropusnosti plina'],
    results: ['Zamijenjena membrana vodene armature.', 'Očišćen kamenac, temperatura podešena na 45 °C.'],
  },
  {
    acIdent: 'KLI-0001',
    acName: 'Klima-uređaj split 3,5 kW',
    serial: 'KS35',
    pieces: 2,
    faults: ['Slabo hladi.', 'Iz unutarnje jedinice kapa voda.', 'Vanjska jedinica glasno vibrira.'],
    services: ['Godišnji servis klima-uređaja', 'Punjenje rashladnim sredstvom R32'],
    works: ['Čišćenje i dezinfekcija unutarnje jedinice', 'Provjera tlaka rashladnog sredstva'],
    results: ['Nadopunjeno 0,3 kg sredstva R32, dotegnuti spojevi.', 'Pročišćen odvod kondenzata.'],
  },
  {
    acIdent: 'KLI-0002',
    acName: 'Dizalica topline zrak-voda 8 kW',
    serial: 'DT08',
    faults: ['Previsoka potrošnja struje.', 'Ne odleđuje vanjsku jedinicu.'],
    services: ['Godišnji servis dizalice topline'],
    works: ['Provjera tlaka rashladnog sredstva', 'Podešavanje krivulje grijanja'],
    results: ['Krivulja grijanja spuštena na 0,6.', 'Zamijenjen osjetnik vanjske temperature.'],
  },
  {
    acIdent: 'BRO-0001',
    acName: 'Izvanbrodski motor 40 KS',
    serial: 'VM40',
    faults: ['Teško pali kad je hladan.', 'Ne izbacuje rashladnu vodu.', 'Servis prije sezone.'],
    services: ['Servis izvanbrodskog motora na 100 sati'],
    works: ['Zamjena impelera i termostata', 'Zamjena ulja i filtera'],
    results: ['Zamijenjen impeler, hlađenje ispravno.', 'Zamijenjene svjećice i ulje u nogi.'],
  },
  {
    acIdent: 'BRO-0002',
    acName: 'Jedrilica 9,8 m, trup i oprema',
    serial: 'HRJ9',
    faults: ['Priprema za sezonu.', 'Voda u kaljuži, sumnja na brtvenicu.', 'Ne radi sidreno vitlo.'],
    services: ['Pranje i premaz trupa', 'Zimovanje broda'],
    works: ['Brušenje i zaštitni premaz trupa', 'Pregled brodske elektrike'],
    results: ['Trup premazan u dva sloja, zamijenjene cink-protektor anode.', 'Zamijenjen relej vitla.'],
  },
];

/** Net prices. */
export const servicePrices: Record<string, number> = {
  'Godišnji servis plinskog bojlera': 72,
  'Podešavanje izgaranja': 28,
  'Godišnji servis klima-uređaja': 56,
  'Punjenje rashladnim sredstvom R32': 64,
  'Godišnji servis dizalice topline': 110,
  'Servis izvanbrodskog motora na 100 sati': 145,
  'Pranje i premaz trupa': 380,
  'Zimovanje broda': 260,
};
