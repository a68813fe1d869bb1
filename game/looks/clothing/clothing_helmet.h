#pragma once

class Node;
class Node3D;
class Skeleton;

// A helmet on the head of any figure, with a lamp and a sight device on it.
class ClothingHelmet {
public:
    static constexpr const char* NODE_NAME = "Fast_Helm";
    static constexpr const char* LAMP_NAME = "Helm_Lampe";
    static constexpr const char* LAMP_TIP = "Spitze"; // below the lamp: where its light begins

    static Node3D* put(Skeleton& skeleton, int finish); // instead of an earlier one; nothing without a bone "Head"
    static void remove(Skeleton& skeleton);             // with all that is on it
    static Node3D* put_lamp(Node3D& helmet);            // its holder shows; lamp off and not there yet
    static void set_lamp(Node& lamp, bool is_there, bool is_on);
    static void put_sight(Node3D& helmet);
};
