#pragma once

class HousePieces;
class Record;

// Furnishes a storey, an item of its template at a time: `type` names the kind. Boxes lie on the plan by their ranges
// `e` and `n`; other pieces stand `at` the middle of their back edge and look to `facing`.
class HouseFurniture {
public:
    static void build(const Record& item, HousePieces& pieces, double floor, double ceiling);
};
